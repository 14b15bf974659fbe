// Which way imports may go (docs/architecture.md draws it). Each floor knows only those below it.
const FLOORS = [
  '^src/app/core/',
  '^src/app/backend/',
  '^src/app/[^/]+/state/',
  '^src/app/(ui-kit|dialogs)/',
  '^src/app/(login|map|places|home|sharing|departures|journey|on-demand|tickets|bookings|account|e-tarif|contracts|tracking|info)/',
  '^src/app/(frame/|app[^/]*\\.ts$)',
];

const upwards = FLOORS.slice(0, -1).map((floor, index) => ({
  name: `no-way-up-from-floor-${index + 1}`,
  comment:
    'A lower floor must not know a higher one: hand the thing in, or move what is shared down.',
  severity: 'error',
  from: { path: floor, pathNot: index === 4 ? '/state/' : [] },
  to: { path: FLOORS.slice(index + 1), pathNot: index < 2 ? [] : '/state/' },
}));

module.exports = {
  forbidden: [
    ...upwards,
    {
      name: 'no-cycles',
      comment: 'Two files that need each other are one file, or hide a third one below them.',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } },
    },
    {
      name: 'ui-kit-needs-only-core',
      severity: 'error',
      from: { path: '^src/app/ui-kit/' },
      to: { path: '^src/app/', pathNot: '^src/app/(ui-kit|core)/' },
    },
    {
      name: 'only-map-knows-the-renderer',
      severity: 'error',
      from: { path: '^src/', pathNot: '^src/app/map/' },
      to: { path: 'maplibre-gl', dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'root-is-imported-by-nobody',
      severity: 'error',
      from: { path: '^src/', pathNot: '^src/(main\\.ts$|app/app[^/]*\\.ts$)' },
      to: { path: '^src/app/app[^/]*\\.ts$' },
    },
    {
      name: 'platform-takes-only-types-from-the-app',
      severity: 'error',
      from: { path: '^local-platform/' },
      to: { path: '^src/', dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'app-knows-no-platform',
      severity: 'error',
      from: { path: '^src/' },
      to: { path: '^(local-platform|tools|e2e)/' },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '\\.spec\\.ts$' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.app.json' },
    enhancedResolveOptions: { extensions: ['.ts', '.js', '.svg'] },
  },
};

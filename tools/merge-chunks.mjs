// Loaded into Angular's build, which has no setting for it: scripts that come together anyway come as
// one. On their own each would be a request, thirty of them before the first map.
import * as modules from 'node:module';

const OPTIMIZER = '/@angular/build/src/builders/application/chunk-optimizer.js';
const GROUPS = "groups: [{ name: 'main', tags: ['$initial'] }]";
const NAMES = 'chunkFileNames,';
/** What each script was made from, before they are put together. */
const OUTPUTS = 'original.metafiles.browser.outputs';
const MINIFY = 'minify: { mangle: false, compress: false }';
/**
 * The bundler's own helper would be one more script, of 300 bytes, for which the first departure has to
 * wait. Each script has a copy of it instead.
 */
const WITH_HELPER = `plugins: [{ name: 'with-helper', renderChunk: (code) => code.replace(
  /import { t as (\\w+) } from "[^"]*runtime[^"]*";/,
  'const $1 = (all) => Object.defineProperties({}, Object.fromEntries(Object.entries(all)' +
    '.map(([name, get]) => [name, { get, enumerable: true }])));',
) }],`;
/**
 * Browsers otherwise compile each function when it is first called, between the passenger and the
 * map. This lets them do it beside the rest, while the file arrives.
 */
const COMPILED_AT_ONCE = `postBanner: ({ name }) =>
  /^(main|asking|start|shared)\\b/.test(name) ? '//# allFunctionsCalledOnLoad' : undefined,`;
/** Bytes, before compression: larger ones stay with the areas that need them. */
const SMALL = 2_500;
/** What asks for the first stops and their departures: it needn't wait for the screen that shows them. */
const ASKING = ['backend/http/corvane-http.interceptor', 'home/state/nearest-stops'];
/** What a first visit needs, which most often begins with the map. */
const FIRST_SCREEN = [
  'app-reactions',
  'core/log/report-queue.service',
  'departures/mode-body/mode-body',
  'frame/late-frame/late-frame',
  'home/home/home',
  'home/transit/transit-header',
  'map/map-factory',
];
const test = (names) => `(${neededBy})(${OUTPUTS}, ${JSON.stringify(names)})`;
const MORE_GROUPS = `groups: [
  { name: 'main', tags: ['$initial'], priority: 3 },
  { name: 'asking', test: ${test(ASKING)}, priority: 2 },
  { name: 'start', test: ${test(FIRST_SCREEN)}, priority: 1 },
  { name: 'shared', minShareCount: 2, maxModuleSize: ${SMALL} },
]`;

/** Runs inside the build: the files of these modules, and what they import. */
function neededBy(outputs, names) {
  const entry = (name) =>
    Object.keys(outputs).find((file) => outputs[file].entryPoint === `src/app/${name}.ts`);
  const needed = new Set(names.map(entry));
  // A set may grow while one walks it: this follows the imports to their end.
  for (const file of needed) {
    for (const { path, kind } of outputs[file]?.imports ?? []) {
      if (kind === 'import-statement') needed.add(path);
    }
  }
  return (file) => needed.has(file);
}

// Missing in older versions of Node: the build is then as Angular makes it.
modules.registerHooks?.({
  load(url, context, next) {
    const module = next(url, context);
    if (!url.endsWith(OPTIMIZER)) return module;
    const source = String(module.source);
    // Where a text is missing, this version of Angular groups scripts in another way. The build is then as
    // Angular makes it, a little heavier, and tools/first-load.ts says so.
    if (![GROUPS, NAMES, OUTPUTS, MINIFY].every((text) => source.includes(text))) return module;
    const ours = source
      .replace(GROUPS, () => MORE_GROUPS)
      .replace(NAMES, () => `${NAMES} ${WITH_HELPER} ${COMPILED_AT_ONCE}`)
      // Names that were short in their own script have become long where several are one.
      .replace(MINIFY, 'minify: true');
    return { ...module, source: ours };
  },
});

// node tools/imports.ts: do all imports go the way that .dependency-cruiser.cjs allows?
import { run } from './run.ts';

interface Module {
  source: string;
  dependencies: { resolved: string; dependencyTypes: string[] }[];
}

const folders = ['src', 'local-platform'];
const [rules, graph] = await Promise.all([
  run('depcruise', [...folders, '--output-type=err-long']),
  run('depcruise', [...folders, '--output-type=json']),
]);
console.log(rules.output);

// One area may use the widgets of another, but not each those of the other. No rule of the tool can
// say this, since it takes two imports that need not share a file.
const areaOf = (file: string) =>
  /^src\/app\/(?!core|backend|ui-kit|dialogs|frame)([^/]+)\/(?!state\/)/.exec(file)?.[1];
const uses = new Map<string, string>();
for (const { source, dependencies } of (JSON.parse(graph.output) as { modules: Module[] })
  .modules) {
  for (const { resolved, dependencyTypes } of dependencies) {
    const [user, used] = [areaOf(source), areaOf(resolved)];
    if (user && used && user !== used && !dependencyTypes.includes('type-only')) {
      uses.set(`${user} ${used}`, `${source} → ${resolved}`);
    }
  }
}
const mutual = [...uses].filter(([pair]) => {
  const [user, used] = pair.split(' ');
  return user < used && uses.has(`${used} ${user}`);
});
for (const [pair, example] of mutual) {
  const [user, used] = pair.split(' ');
  console.log(
    `${user} and ${used} use each other. What they share belongs in a state/ or one floor down:\n` +
      `  ${example}\n  ${uses.get(`${used} ${user}`)}\n`,
  );
}
process.exit(rules.ok && !mutual.length ? 0 : 1);

// npm test: every check of the project, each from its own tool, in as little time as they need.
// Ends with "N passed, N failed" over all tests.
import { run, type Outcome } from './run.ts';

let passed = 0;
let failed = 0;
let broken = false;

/** Adds up what the test runners say in their closing lines. */
function count({ ok, output }: Outcome): void {
  const before = failed;
  const closing = output.match(/^\s*(Tests .*|\d+ (passed|failed|flaky|did not run).*)$/gm) ?? [];
  for (const [, number, result] of closing
    .join('\n')
    .matchAll(/(\d+) (passed|flaky|failed|did not run)/g)) {
    if (result === 'passed' || result === 'flaky') passed += Number(number);
    else failed += Number(number);
  }
  if (!ok && failed === before) failed++;
}

async function step(name: string, command: string, ...args: string[]): Promise<void> {
  const begin = Date.now();
  const outcome = await run(command, args);
  const seconds = ((Date.now() - begin) / 1000).toFixed(0);
  console.log(`${outcome.ok ? '✓' : '✗'} ${name} (${seconds} s)`);
  count(outcome);
  if (outcome.ok) return;
  broken = true;
  console.log(outcome.output);
}

await Promise.all([
  step('format', 'prettier', '--check', '--log-level=warn', '.'),
  step('lint', 'eslint', '.'),
  step('imports', 'depcruise', 'src', 'local-platform', '--output-type=err'),
  step('types of platform, tools and walks', 'tsc', '--project', 'tsconfig.node.json'),
  step('platform tests', 'vitest', 'run', '--config', 'local-platform/vitest.config.ts'),
  step('app tests', 'ng', 'test', '--watch=false', '--no-progress'),
]);
await Promise.all([
  step('web build', 'tools/build.ts'),
  step('phone build', 'tools/build.ts', '--phone'),
  step('web build with everything on', 'tools/build.ts', '--tenant=everything'),
]);
if (!broken) await step('walks through the running app', 'playwright', 'test', '--reporter=line');

console.log(`${passed} passed, ${failed} failed`);
process.exit(broken ? 1 : 0);

// `npm test`: installs what is missing and runs all checks, even if one of them fails. Arguments after "--" are passed
// to Vitest. If one of them is a path, only the tests there run.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { prepareChromium, preparePackages, root } from './prepare.mjs';

preparePackages();
prepareChromium();

// Use colours only in a terminal, because they make log files hard to read.
if (!process.stdout.isTTY) process.env.NO_COLOR = '1';

const bin = join(root, 'node_modules/.bin');
/** @type {[string, string, string[]][]} */
const checks = [
  ['Format and lint', join(bin, 'biome'), ['ci', '--error-on-warnings', '--colors=off']],
  ['Layers', process.execPath, ['tools/layers.mjs']],
  ['Types', join(bin, 'tsc'), ['-p', '.']],
];
const results = await Promise.all(
  checks.map(async ([name, program, args]) => {
    const { passed, output } = await run(program, args, 'pipe');
    console.log(passed ? `${name}: passed` : `${name}: failed\n${output}`);
    return passed;
  }),
);

console.log('Tests:');
const folder = mkdtempSync(join(tmpdir(), 'tests-'));
const report = join(folder, 'report.json');
const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
const tests = await run(join(bin, 'vitest'), ['run', ...reporters, ...process.argv.slice(2)], 'inherit');
const { numPassedTests, numFailedTests } = readReport();
rmSync(folder, { recursive: true });

if (results.includes(false)) console.log('A check before the tests failed: see above.');
console.log(`${numPassedTests} passed, ${numFailedTests} failed`);
process.exitCode = tests.passed && numPassedTests > 0 && !results.includes(false) ? 0 : 1;

function readReport() {
  try {
    return JSON.parse(readFileSync(report, 'utf8'));
  } catch {
    console.log('Vitest ended without a report.');
    return { numPassedTests: 0, numFailedTests: 0 };
  }
}

/**
 * @param {string} program @param {string[]} args @param {'pipe' | 'inherit'} out
 * @returns {Promise<{ passed: boolean, output: string }>}
 */
function run(program, args, out) {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { cwd: root, stdio: ['ignore', out, out] });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) {
      stream?.setEncoding('utf8').on('data', (text) => {
        output += text;
      });
    }
    child.on('error', reject);
    child.on('close', (code) => resolve({ passed: code === 0, output }));
  });
}

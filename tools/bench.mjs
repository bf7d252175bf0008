// `npm run bench`: measures the production build in Chromium and prints a report. A value over its limit is marked, but
// the command doesn't fail. The module itself is measured with the stand-ins. The framework is also measured without
// the wallet, on the page in standin/bench/, where `window.bench` opens and closes pages.
//
// `npm run bench -- --against main` also builds that commit, measures both builds alternately, and prints the ratio of
// their times. On a busy machine, only this ratio is reliable. `--only history` measures only the rows whose name
// contains "history".
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { cpus, loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { gzipSync } from 'node:zlib';
import { findChromium } from './chromium.mjs';
import { prepareChromium, preparePackages, root } from './prepare.mjs';

preparePackages();
prepareChromium();
const { build, createServer, preview } = await import('vite');
const { chromium } = await import('playwright-core');

/** @typedef {import('playwright-core').Page} Page */
/** @typedef {import('playwright-core').CDPSession} Devtools */
/**
 * `run` measures one new page, and is repeated for `pages` pages. With `slow`, the processor is as slow as that of a
 * cheap phone, and the row is measured a second time with reduced motion.
 * @typedef {{
 *   name: string, unit: string, limit?: number, pages?: number, slow?: boolean,
 *   run: (page: Page, devtools: Devtools) => Promise<number | number[]>,
 * }} Row
 */

/** @type {Row[]} */
const rows = [
  { name: 'Framework and shell: script and styles before the first page', unit: 'kB gzip', limit: 46, run: firstBytes },
  { name: 'Wallet: script and icons until its balance is shown', unit: 'kB gzip', limit: 80, run: walletBytes },
  { name: 'Opening and closing a loaded page: script time', unit: 'ms', limit: 8, run: scriptTime },
  // Smaller values are noise. A single leaked listener or element takes more.
  { name: 'Opening and closing a page: growth of the heap', unit: 'bytes', limit: 100, run: heapGrowth },
  { name: 'From loading the module to the balance', unit: 'ms', pages: 7, slow: true, run: loading },
  { name: 'From the tap on a transfer to its ready form', unit: 'ms', pages: 7, slow: true, run: transfer },
  { name: 'From a key in the amount field to its drawing', unit: 'ms', pages: 2, slow: true, run: keystrokes },
  { name: 'From the tap on the history to its 1,000 operations', unit: 'ms', pages: 7, slow: true, run: history },
  {
    name: 'From the tap that leaves these operations to the next tab',
    unit: 'ms',
    limit: 50,
    pages: 7,
    slow: true,
    run: leaving,
  },
  { name: 'From the tap on a date to the calendar', unit: 'ms', pages: 7, slow: true, run: calendar },
];

const { values: options } = parseArgs({ options: { against: { type: 'string' }, only: { type: 'string' } } });
const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const builds = [await serveBuilt(root, 'new')];
if (options.against) builds.push(await serveBuilt(checkOut(options.against), 'old'));
// This server is only needed to load files that are written in TypeScript.
const configFile = join(root, 'vite.config.ts');
const loader = await createServer({ root, configFile, server: { middlewareMode: true, ws: false }, logLevel: 'warn' });
/** @type {typeof import('../standin/host/page_host').hostPage} */
const hostPage = (await loader.ssrLoadModule('/standin/host/page_host.ts')).hostPage;
/** @type {typeof import('../standin/bench/long_history').seedLongHistory} */
const seedLongHistory = (await loader.ssrLoadModule('/standin/bench/long_history.ts')).seedLongHistory;
/** @type {typeof import('../standin/sdk/seed').person} */
const person = (await loader.ssrLoadModule('/standin/sdk/seed.ts')).person;
const browser = await chromium.launch({ executablePath: findChromium() });

const [load = 0] = loadavg();
if (load > cpus().length / 2) console.log(`The machine is busy (load ${load.toFixed(1)}): all times are too long.`);
for (const row of rows.filter(({ name }) => name.includes(options.only ?? ''))) {
  await report(row);
  if (row.slow) await report(row, 'reduce');
}

await browser.close();
await Promise.all([...builds, loader].map((server) => server.close()));
rmSync(folder, { recursive: true });

/** Copies a commit's files to a new folder and returns its path. @param {string} commit */
function checkOut(commit) {
  const files = join(folder, 'files');
  mkdirSync(files);
  execFileSync('git', ['archive', '--output', `${files}.tar`, commit], { cwd: root });
  execFileSync('tar', ['-xf', `${files}.tar`, '-C', files]);
  symlinkSync(join(root, 'node_modules'), join(files, 'node_modules'));
  return files;
}

/** Builds and serves the module and the framework's page. @param {string} files @param {string} name */
async function serveBuilt(files, name) {
  const outDir = join(folder, name);
  const configFile = join(files, 'vite.config.ts');
  for (const [page, source] of Object.entries({ wallet: 'src/tolmo', framework: 'standin/bench' })) {
    await build({ configFile, root: join(files, source), build: { outDir: join(outDir, page) }, logLevel: 'error' });
  }
  const server = await preview({ configFile, root: files, build: { outDir }, logLevel: 'warn' });
  return { baseURL: server.resolvedUrls?.local[0] ?? '', close: () => server.close() };
}

/**
 * Measures a row and prints the result. The builds take turns, so that other work on the machine slows them equally.
 * @param {Row} row @param {'reduce'} [reducedMotion]
 */
async function report({ name, unit, limit = Number.POSITIVE_INFINITY, pages = 1, slow, run }, reducedMotion) {
  /** @type {number[][]} */
  const results = builds.map(() => []);
  try {
    for (let i = 0; i < pages; i++) {
      for (const [index, { baseURL }] of builds.entries()) {
        const page = await browser.newPage({ baseURL, reducedMotion, viewport: { width: 390, height: 844 } });
        const devtools = await page.context().newCDPSession(page);
        await devtools.send('Emulation.setCPUThrottlingRate', { rate: slow ? 4 : 1 });
        results[index]?.push(...[await run(page, devtools)].flat());
        await page.close();
      }
    }
  } catch (error) {
    console.log(`not measured  ${name}: ${error}`);
    process.exitCode = 1;
    return;
  }
  const [all = []] = results;
  const [median = 0, old] = results.map((each) => each.sort((a, b) => a - b)[Math.floor(each.length / 2)] ?? 0);
  const notes = [
    old && `${(median / old).toFixed(2)} × the other build's ${old.toFixed(1)}`,
    median > limit && 'OVER THE LIMIT',
    limit < Number.POSITIVE_INFINITY && `at most ${limit}`,
    slow && 'processor 4 × slower',
    all.length > 1 && `median of ${all.length}, slowest ${all.at(-1)?.toFixed(1)}`,
  ].filter(Boolean);
  const title = reducedMotion ? '  the same with less motion' : name;
  console.log(`${median.toFixed(1).padStart(7)} ${unit.padEnd(7)} ${title} (${notes.join(', ')})`);
}

/** @param {Page} page */
async function firstBytes(page) {
  const size = countBytes(page, ['script', 'stylesheet']);
  await openFramework(page);
  return size();
}

/** @param {Page} page */
async function walletBytes(page) {
  const size = countBytes(page, ['script', 'image', 'other']);
  await openWallet(page);
  return size();
}

/**
 * Returns a function for the compressed size of everything that the page has loaded since this call, in kB.
 * @param {Page} page @param {string[]} kinds
 */
function countBytes(page, kinds) {
  /** @type {Promise<Buffer>[]} */
  const bodies = [];
  page.on('response', (response) => {
    if (kinds.includes(response.request().resourceType())) bodies.push(response.body());
  });
  return async () => (await Promise.all(bodies)).reduce((sum, body) => sum + gzipSync(body).length, 0) / 1000;
}

/** @type {Row['run']} */
async function scriptTime(page, devtools) {
  await openFramework(page);
  await openAndClose(devtools, 1);
  await devtools.send('Profiler.enable');
  await devtools.send('Profiler.setSamplingInterval', { interval: 100 });
  const times = [];
  for (let i = 0; i < 50; i++) {
    await devtools.send('Profiler.start');
    await openAndClose(devtools, 1);
    times.push(busyTime((await devtools.send('Profiler.stop')).profile));
  }
  return times;
}

/**
 * Milliseconds spent in scripts. The browser's own counter leaves out code that runs after an `await`.
 * @param {{
 *   nodes: { id: number, callFrame: { functionName: string } }[], samples?: number[], timeDeltas?: number[],
 * }} profile
 */
function busyTime({ nodes, samples = [], timeDeltas = [] }) {
  const outside = ['(root)', '(program)', '(idle)'];
  const idle = new Set(nodes.filter((node) => outside.includes(node.callFrame.functionName)).map((node) => node.id));
  return samples.reduce((sum, id, i) => sum + (idle.has(id) ? 0 : (timeDeltas[i + 1] ?? 0)), 0) / 1000;
}

/** @type {Row['run']} */
async function heapGrowth(page, devtools) {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openFramework(page);
  const heapAfter = async (/** @type {number} */ times) => {
    await openAndClose(devtools, times);
    // One garbage collection isn't enough, because some objects are freed only by the next one.
    for (let i = 0; i < 3; i++) await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };
  // The caches are filled during the first 1,000 times, so only the growth after that counts.
  const middle = await heapAfter(1000);
  return ((await heapAfter(1000)) - middle) / 1000;
}

/**
 * Loads the framework's page, with a host that replies to every call with success.
 * @param {Page} page
 */
async function openFramework(page) {
  await page.addInitScript(() => {
    const { port1, port2 } = new MessageChannel();
    port2.onmessage = ({ data }) => port2.postMessage(JSON.stringify({ id: JSON.parse(data).id, result: {} }));
    window.tolmoHost = port1;
  });
  await page.goto('framework/', { waitUntil: 'networkidle' });
}

/** @param {Devtools} devtools @param {number} times */
async function openAndClose(devtools, times) {
  const step = 'await bench.open("small"); await bench.close();';
  const expression = `(async () => { for (let i = 0; i < ${times}; i++) { ${step} } })()`;
  const { exceptionDetails } = await devtools.send('Runtime.evaluate', { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

/** @param {Page} page */
async function loading(page) {
  await openWallet(page);
  return page.evaluate(() => performance.now());
}

/** @param {Page} page */
async function transfer(page) {
  await openWallet(page);
  // The customer looks at the balance first.
  await page.waitForTimeout(2000);
  return untilDrawn(
    page,
    () => page.getByRole('button', { name: 'Перевод', exact: true }).click(),
    // While the form's document is loading, an overlay with a spinner covers the form.
    () => document.querySelector('[inputmode=decimal]') !== null && !document.querySelector('[role=dialog]'),
  );
}

/** @param {Page} page */
async function keystrokes(page) {
  await transfer(page);
  await page.getByLabel('Сумма').click();
  const times = [];
  for (const key of '1234567.89') {
    const isTyped = `() => document.activeElement.value.endsWith('${key}')`;
    times.push(await untilDrawn(page, () => page.keyboard.press(key), isTyped));
  }
  return times;
}

/** @param {Page} page */
async function calendar(page) {
  await openFramework(page);
  await page.evaluate(() => window.bench.open('date'));
  return untilDrawn(
    page,
    () => page.getByRole('button', { name: 'Выберите период' }).click(),
    () => document.querySelector('[role=dialog]') !== null,
  );
}

/** @param {Page} page */
async function history(page) {
  await openWallet(page, 1000);
  // Open a tab that asks for the password. Otherwise the history would ask for the password, and the time to enter it
  // would count.
  await page.getByRole('tab', { name: 'Автопереводы' }).click();
  await page.locator('[role=dialog] input').fill(person.password ?? '');
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await page.waitForTimeout(2000);
  return untilDrawn(
    page,
    () => page.getByRole('tab', { name: 'История' }).click(),
    () => document.querySelector('[role=tabpanel] time') !== null,
  );
}

/** @param {Page} page */
async function leaving(page) {
  await history(page);
  return untilDrawn(
    page,
    () => page.getByRole('tab', { name: 'Управление' }).click(),
    () => document.querySelector('[role=tabpanel] time') === null,
  );
}

/**
 * Loads the module and opens the wallet's page, as for a customer who taps the wallet's card.
 * @param {Page} page @param {number} [payments] number of payments in the history
 */
async function openWallet(page, payments = 0) {
  const { open, walletId, bank } = await hostPage(page);
  seedLongHistory(bank, walletId, payments);
  await page.goto('wallet/');
  await open(`cbr_pm/details/${walletId}`);
  await page.getByText('1 000,00').first().waitFor();
}

/**
 * Milliseconds from the tap or key press in `act` to the end of the first frame in which `isThere` returns true.
 * @param {Page} page @param {() => Promise<void>} act @param {string | (() => boolean)} isThere runs in the page
 * @returns {Promise<number>}
 */
async function untilDrawn(page, act, isThere) {
  await page.evaluate(`{
    let start;
    const begin = (event) => { start = event.timeStamp; };
    for (const kind of ['click', 'keydown']) addEventListener(kind, begin, { capture: true, once: true });
    window.drawn = new Promise((resolve) => {
      const look = () => {
        if (start && (${isThere})()) setTimeout(() => resolve(performance.now() - start));
        else requestAnimationFrame(look);
      };
      look();
    });
    undefined;
  }`);
  await act();
  return page.evaluate('window.drawn');
}

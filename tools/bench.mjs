// `npm run bench`: measures the production build in Chromium and prints a report. A slow number is marked, never a
// failure. The module itself runs with the stand-ins behind it. On the page standin/bench/ its framework stands without
// the wallet, and `window.bench` opens and closes pages.
import { mkdtempSync, rmSync } from 'node:fs';
import { cpus, loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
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
 * `run` measures a fresh page, and does so on as many `pages` as said. `slowdown`: by how much their processor is slower.
 * @typedef {{
 *   name: string, unit: string, limit?: number, pages?: number, slowdown?: number,
 *   run: (page: Page, devtools: Devtools) => Promise<number | number[]>,
 * }} Row
 */

/** @type {Row[]} */
const rows = [
  { name: 'Framework and shell: script and styles before the first page', unit: 'kB gzip', limit: 47, run: firstBytes },
  { name: 'Wallet: all files until its balance is shown', unit: 'kB gzip', limit: 110, run: walletBytes },
  { name: 'Opening and closing a loaded page: script time', unit: 'ms', limit: 8, run: scriptTime },
  // Less than this is noise: a listener or an element left behind weighs more.
  { name: 'Opening and closing a page: growth of the heap', unit: 'bytes', limit: 100, run: heapGrowth },
  { name: 'From loading the module to the balance', unit: 'ms', pages: 7, slowdown: 4, run: loading },
  { name: "From the host's first call to the balance", unit: 'ms', pages: 7, slowdown: 4, run: startUp },
  { name: 'From the tap on a transfer to its form', unit: 'ms', pages: 7, slowdown: 4, run: transfer },
  { name: 'From a key in the amount field to its drawing', unit: 'ms', pages: 2, slowdown: 4, run: keystrokes },
  {
    name: 'From the reply with 1,000 operations to their rows',
    unit: 'ms',
    limit: 200,
    pages: 7,
    slowdown: 4,
    run: history,
  },
  {
    name: 'From the tap that leaves 1,000 operations to the next tab',
    unit: 'ms',
    limit: 50,
    pages: 7,
    slowdown: 4,
    run: leaving,
  },
  { name: 'From the tap on a date to the calendar', unit: 'ms', pages: 7, slowdown: 4, run: calendar },
];

const configFile = join(root, 'vite.config.ts');
const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const framework = await serveBuilt('standin/bench');
const wallet = await serveBuilt('src/tolmo');
// Only to load what is written in TypeScript.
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
for (const row of rows) await report(row);

await browser.close();
await Promise.all([framework, wallet, loader].map((server) => server.close()));
rmSync(folder, { recursive: true });

/** @param {string} source the folder of the page to build */
async function serveBuilt(source) {
  /** @type {import('vite').InlineConfig} */
  const config = {
    configFile,
    root: join(root, source),
    build: { outDir: join(folder, source) },
    logLevel: 'warn',
  };
  await build(config);
  const server = await preview(config);
  return { url: server.resolvedUrls?.local[0] ?? '', close: () => server.close() };
}

/** @param {Row} row */
async function report({ name, unit, limit = Number.POSITIVE_INFINITY, pages = 1, slowdown = 1, run }) {
  /** @type {number[]} */
  let results = [];
  try {
    for (let i = 0; i < pages; i++) {
      const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
      const devtools = await page.context().newCDPSession(page);
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
      results = results.concat(await run(page, devtools));
      await page.close();
    }
  } catch (error) {
    console.log(`not measured  ${name}: ${error}`);
    process.exitCode = 1;
    return;
  }
  results.sort((a, b) => a - b);
  const median = results[Math.floor(results.length / 2)] ?? 0;
  const notes = [
    median > limit && 'OVER THE LIMIT',
    limit < Number.POSITIVE_INFINITY && `at most ${limit}`,
    slowdown > 1 && `processor ${slowdown} × slower`,
    results.length > 1 && `median of ${results.length}, slowest ${results.at(-1)?.toFixed(1)}`,
  ].filter(Boolean);
  console.log(`${median.toFixed(1).padStart(7)} ${unit.padEnd(7)} ${name} (${notes.join(', ')})`);
}

/** @param {Page} page */
async function firstBytes(page) {
  const size = countBytes(page, ['script', 'stylesheet']);
  await openFramework(page);
  return size();
}

/** @param {Page} page */
async function walletBytes(page) {
  const size = countBytes(page);
  await openWallet(page);
  return size();
}

/**
 * Gives the compressed size of what the page has loaded since, in kB.
 * @param {Page} page @param {string[]} [kinds]
 */
function countBytes(page, kinds) {
  /** @type {Promise<Buffer>[]} */
  const bodies = [];
  page.on('response', (response) => {
    if (!kinds || kinds.includes(response.request().resourceType())) bodies.push(response.body());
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
 * Milliseconds spent in script. The browser's own counter of script time leaves out what runs after an `await`.
 * @param {{ nodes: { id: number, callFrame: { functionName: string } }[], samples?: number[], timeDeltas?: number[] }} profile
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
    // One round isn't enough: the next frees what the last has let go.
    for (let i = 0; i < 3; i++) await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };
  // Caches fill in the first half.
  const middle = await heapAfter(600);
  return ((await heapAfter(400)) - middle) / 400;
}

/**
 * Loads the page with the framework, whose host agrees to everything.
 * @param {Page} page
 */
async function openFramework(page) {
  await page.addInitScript(() => {
    const { port1, port2 } = new MessageChannel();
    port2.onmessage = ({ data }) => port2.postMessage(JSON.stringify({ id: JSON.parse(data).id, result: {} }));
    window.tolmoHost = port1;
  });
  await page.goto(framework.url, { waitUntil: 'networkidle' });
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
  return (await openWallet(page)).sinceLoading;
}

/** @param {Page} page */
async function startUp(page) {
  return (await openWallet(page)).sinceCall;
}

/** @param {Page} page */
async function transfer(page) {
  await openWallet(page);
  // The customer looks at the balance first.
  await page.waitForTimeout(2000);
  return untilDrawn(
    page,
    () => page.getByRole('button', { name: 'Перевод', exact: true }).click(),
    () => document.querySelector('[inputmode=decimal]') !== null,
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
  // The clock starts when the module gets the reply.
  await page.evaluate(`{
    const { onmessage } = tolmoHost;
    tolmoHost.onmessage = (event) => {
      if (event.data.length > 100_000) dispatchEvent(new Event('reply'));
      onmessage(event);
    };
  }`);
  return untilDrawn(
    page,
    async () => {
      await page.getByRole('tab', { name: 'История' }).click();
      await page.locator('[role=dialog] input').fill(person.password ?? '');
      await page.getByRole('button', { name: 'Продолжить' }).click();
    },
    () => document.querySelector('[role=tabpanel] time') !== null,
    ['reply'],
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
 * Opens the wallet in a module that has just been loaded, as for a customer who taps the wallet's card.
 * @param {Page} page @param {number} [payments] how many the customer has made
 */
async function openWallet(page, payments = 0) {
  const { open, walletId, bank } = await hostPage(page);
  seedLongHistory(bank, walletId, payments);
  await page.goto(wallet.url);
  const start = Date.now();
  await open(`cbr_pm/details/${walletId}`);
  await page.getByText('1 000,00').first().waitFor();
  const { now, sinceLoading } = await page.evaluate(() => ({ now: Date.now(), sinceLoading: performance.now() }));
  return { sinceCall: now - start, sinceLoading };
}

/**
 * Milliseconds from the tap or key that `act` makes, or from another event, to the end of the first frame for which
 * `isThere` holds.
 * @param {Page} page @param {() => Promise<void>} act @param {string | (() => boolean)} isThere runs in the page
 * @returns {Promise<number>}
 */
async function untilDrawn(page, act, isThere, kinds = ['click', 'keydown']) {
  await page.evaluate(`{
    let start;
    const begin = (event) => { start = event.timeStamp; };
    for (const kind of ${JSON.stringify(kinds)}) addEventListener(kind, begin, { capture: true, once: true });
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

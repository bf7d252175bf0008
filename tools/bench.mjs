// `npm run bench`: measures the production build in Chromium and prints a report. A slow number is marked, never a
// failure. The page standin/bench/ supplies `window.bench`, which opens and closes one page of the module.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync, gzipSync } from 'node:zlib';
import { findChromium } from './chromium.mjs';
import { prepareChromium, preparePackages, root } from './prepare.mjs';

preparePackages();
prepareChromium();
const { build, preview } = await import('vite');
const { chromium } = await import('playwright-core');

/** @typedef {import('playwright-core').Page} Page */
/** @typedef {{ value: number, text: string }} Result `value` is what the row's limit is compared with */
/** @type {{ name: string, limit: number, unit: string, source: string, run: (page: Page, url: string) => Promise<Result> }[]} */
const rows = [
  { name: 'Script and styles loaded at the start', limit: 45, unit: 'kB gzip', source: 'src/tolmo', run: loadedBytes },
  {
    name: 'Script time to open and close a loaded page',
    limit: 8,
    unit: 'ms',
    source: 'standin/bench',
    run: scriptTime,
  },
  {
    name: 'Heap growth each time a page opens and closes, after 1,000 times',
    // Less than this is noise: a listener or an element left behind weighs more.
    limit: 20,
    unit: 'bytes',
    source: 'standin/bench',
    run: heapGrowth,
  },
];

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const browser = await chromium.launch({ executablePath: findChromium() });
for (const { name, limit, unit, source, run } of rows) {
  console.log(`\n${name} (limit ${limit} ${unit})`);
  try {
    const { value, text } = await measure(source, run);
    console.log(`  ${value > limit ? 'OVER THE LIMIT' : 'ok'}: ${text}`);
  } catch (error) {
    console.log(`  not measured: ${error instanceof Error ? error.message : error}`);
    process.exitCode = 1;
  }
}
await browser.close();
rmSync(folder, { recursive: true });

/** @param {string} source the folder of the page to build @param {(page: Page, url: string) => Promise<Result>} run */
async function measure(source, run) {
  const server = await serveBuilt(source);
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  try {
    return await run(page, server.resolvedUrls?.local[0] ?? '');
  } finally {
    await page.close();
    await server.close();
  }
}

/** @param {string} source the folder of the page to build */
async function serveBuilt(source) {
  /** @type {import('vite').InlineConfig} */
  const config = {
    configFile: join(root, 'vite.config.ts'),
    root: join(root, source),
    build: { outDir: join(folder, source) },
    logLevel: 'warn',
  };
  await build(config);
  return preview(config);
}

/** @type {(page: Page, url: string) => Promise<Result>} */
async function loadedBytes(page, url) {
  /** @type {Promise<Buffer>[]} */
  const bodies = [];
  page.on('response', (response) => {
    if (['script', 'stylesheet'].includes(response.request().resourceType())) bodies.push(response.body());
  });
  await page.goto(url, { waitUntil: 'networkidle' });
  const files = await Promise.all(bodies);
  /** @param {(file: Buffer) => Buffer} compress */
  const size = (compress) => files.reduce((sum, file) => sum + compress(file).length, 0) / 1000;
  const gzip = size((file) => gzipSync(file));
  const brotli = size((file) => brotliCompressSync(file));
  return { value: gzip, text: `${gzip.toFixed(1)} kB gzip, ${brotli.toFixed(1)} kB brotli, ${files.length} files` };
}

/** @type {(page: Page, url: string) => Promise<Result>} */
async function scriptTime(page, url) {
  await page.goto(url, { waitUntil: 'networkidle' });
  const devtools = await page.context().newCDPSession(page);
  await openAndClose(devtools, 1);
  await devtools.send('Profiler.enable');
  await devtools.send('Profiler.setSamplingInterval', { interval: 100 });
  const times = [];
  for (let i = 0; i < 50; i++) {
    await devtools.send('Profiler.start');
    await openAndClose(devtools, 1);
    times.push(busyTime((await devtools.send('Profiler.stop')).profile));
  }
  times.sort((a, b) => a - b);
  const median = times[25] ?? 0;
  return { value: median, text: `median ${median.toFixed(1)} ms, slowest ${times.at(-1)?.toFixed(1)} ms of 50` };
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

/** @type {(page: Page, url: string) => Promise<Result>} */
async function heapGrowth(page, url) {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto(url, { waitUntil: 'networkidle' });
  const devtools = await page.context().newCDPSession(page);
  const samples = [];
  for (let i = 0; i < 5; i++) {
    await openAndClose(devtools, 200);
    await devtools.send('HeapProfiler.collectGarbage');
    samples.push((await devtools.send('Runtime.getHeapUsage')).usedSize / 1000);
  }
  // Only the second half counts: caches fill in the first.
  const [, , middle = 0, , last = 0] = samples;
  const growth = ((last - middle) * 1000) / 400;
  const sizes = samples.map((size) => size.toFixed(0)).join(', ');
  return { value: growth, text: `${growth.toFixed(0)} bytes each time; ${sizes} kB after 200, 400 … 1,000 times` };
}

/** @param {import('playwright-core').CDPSession} devtools @param {number} times */
async function openAndClose(devtools, times) {
  const expression = `(async () => { for (let i = 0; i < ${times}; i++) { await bench.open(); await bench.close(); } })()`;
  const { exceptionDetails } = await devtools.send('Runtime.evaluate', { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

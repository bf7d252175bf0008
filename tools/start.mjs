// `npm start`: installs what is missing, and serves the page that simulates the bank's app, with all stand-ins.
// `npm start -- --port 5200` uses this port, or fails if it is taken.
import { parseArgs } from 'node:util';
import { preparePackages, root } from './prepare.mjs';

const { port } = parseArgs({ options: { port: { type: 'string' } } }).values;

preparePackages();
const { createServer } = await import('vite');

/** @type {import('vite').Plugin} */
const standins = {
  name: 'standins',
  async configureServer(server) {
    const { default: attach } = await server.ssrLoadModule('/standin/server.ts');
    await attach(server);
  },
};

const server = await createServer({
  root,
  configFile: `${root}vite.config.ts`,
  logLevel: 'warn',
  plugins: [standins],
  server: port ? { port: Number(port), strictPort: true } : {},
});
await server.listen();
console.log(`\nOpen ${new URL('standin/bank_app/', server.resolvedUrls?.local[0])}\n`);

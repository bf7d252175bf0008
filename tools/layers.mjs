// Checks that lower layers never import higher ones. For that, it compares all imports under src/ and standin/ with the
// table below. `node tools/layers.mjs` prints each forbidden import.
import { readdirSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './prepare.mjs';

/**
 * The layer of each folder. A folder may import only itself and lower layers. So folders on the same layer don't import
 * each other, and in src/ only tests import standin/, which is allowed as an exception.
 * @type {Map<string | undefined, number>}
 */
const layers = new Map([
  ['standin', 9],
  ['src/tolmo', 8],
  ['src/vesk_fl', 7],
  // The wallet contains half of the code, so it is divided into layers of its own.
  ['src/wallet', 6],
  ['src/wallet/pages', 5.8],
  ['src/wallet/widgets', 5.6],
  // Code that depends on who is signed in.
  ['src/wallet/signed_in', 5.5],
  ['src/wallet/core', 5.4],
  ['src/wallet/texts', 5.2],
  ['src/morvel_widgets', 5],
  ['src/morvel_controls', 4.5],
  ['src/morvel_core', 4],
  ['src/ravel_app', 3],
  ['src/cbrpm', 2],
  ['src/keystore', 2],
  ['src/trusted_certificates', 2],
  ['src/otp_handler', 2],
  ['src/opener_files', 2],
  ['src/toolkit', 1],
  ['src/host', 1],
]);

/**
 * Modules that find out who is signed in, or load that customer's data. The wallet's services may not import them,
 * because a service must act for the customer whose wallet it is given, even if another customer has signed in since.
 */
const lookups = [
  'ravel_app/injector/injector',
  'morvel_core/utils/wallet_client',
  'morvel_core/session/session_service',
  'morvel_core/customers/customer_service',
  'morvel_core/product/product_service',
  'morvel_core/product/filter_products',
  'morvel_core/product/refresh_wallet',
].map((name) => `src/${name}`);
const withoutLookups = 'src/wallet/core';

const importPattern = /\b(?:from|import)\s*\(?\s*(?:\/\*.*?\*\/\s*)*['"`]((?:~|\.)[^'"`]*)['"`]/gs;

/**
 * @param {string} file its path from the project's root, separated by "/"
 * @param {string} text
 * @returns {string[]} one line for each forbidden import
 */
export function checkImports(file, text) {
  const folder = folderOf(file);
  const layer = layers.get(folder);
  if (layer === undefined) return [`${file}:1 ${folder} has no layer: give it one in tools/layers.mjs.`];
  const isTest = /\.(test|fixture)\.tsx?$/.test(file);
  return [...text.matchAll(importPattern)].flatMap(({ 1: name = '', index }) => {
    const path = resolve(file, name);
    const target = folderOf(path);
    const line = text.slice(0, index).split('\n').length;
    const isType = /\b(import|export) type [^;]*$/.test(text.slice(0, index));
    if (folder === withoutLookups && !isTest && !isType && lookups.includes(path)) {
      return [`${file}:${line} ${folder} may not import ${path}: it gets its customer's wallet as an argument.`];
    }
    if (target === folder || (isTest && target === 'standin')) return [];
    const targetLayer = layers.get(target);
    if (targetLayer !== undefined && targetLayer < layer) return [];
    return [`${file}:${line} ${folder} may not import ${target}, which is not on a lower layer.`];
  });
}

/** Returns the same path for a file, however the import is written. @param {string} file @param {string} name */
function resolve(file, name) {
  const path = name.startsWith('.') ? posix.join(posix.dirname(file), name) : name;
  return posix.normalize(path.replace(/^~standin/, 'standin').replace(/^~/, 'src')).replace(/\.[jt]sx?$/, '');
}

/** @param {string} path */
function folderOf(path) {
  const [top = '', next, inner, ...rest] = path.split('/');
  if (top !== 'src') return top;
  return next === 'wallet' && rest.length > 0 ? `src/wallet/${inner}` : `src/${next}`;
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const faults = ['src', 'standin'].flatMap((top) =>
    readdirSync(join(root, top), { recursive: true, encoding: 'utf8' })
      .filter((name) => /\.(tsx?|css)$/.test(name))
      .flatMap((name) => checkImports(posix.join(top, name), readFileSync(join(root, top, name), 'utf8'))),
  );
  for (const fault of faults) console.log(fault);
  process.exitCode = faults.length ? 1 : 0;
}

// Draws the sprites (*.svg) in src/ravel_app/icons/ from the tables (*.json) beside them. Run `node tools/icons.mjs`
// after each change of a table. The icons of the wallet's own page belong in first_icons.json, because this sprite is
// loaded before that page.
import { readFileSync, writeFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { info, icons as set } from '@iconify-json/tabler';
import { root } from './prepare.mjs';

const folder = `${root}src/ravel_app/icons/`;

export const tables = ['first_icons', 'deferred_icons'];

/** @param {string} table */
export function drawSprite(table) {
  /** @type {Record<string, string>} */
  const icons = JSON.parse(readFileSync(`${folder}${table}.json`, 'utf8'));
  return [
    `<!-- ${info.name}, copyright ${info.author.name}, ${info.license.title} licence: ${info.license.url} -->`,
    '<svg xmlns="http://www.w3.org/2000/svg" aria-hidden="true">',
    ...Object.entries(icons).map(([name, icon]) => `<symbol id="${name}" viewBox="0 0 24 24">${draw(icon)}</symbol>`),
    '</svg>\n',
  ].join('\n');
}

/** @param {string} icon the name of an icon in the set, or the SVG elements of a custom icon */
function draw(icon) {
  if (icon.startsWith('<')) {
    return `<g fill="none" stroke="currentColor" stroke-linecap="round" stroke-linejoin="round">${icon}</g>`;
  }
  const found = set.icons[icon];
  if (!found) throw new Error(`The icon set has no icon "${icon}".`);
  // Remove the line width, because the page sets one that suits the icon's size.
  return found.body.replaceAll(' stroke-width="2"', '');
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  for (const table of tables) writeFileSync(`${folder}${table}.svg`, drawSprite(table));
}

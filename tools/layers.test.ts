// Tests that the check of the layers finds every kind of import, and reports only forbidden ones.
import { expect, test } from 'vitest';
import { checkImports } from './layers.mjs';

test('a folder may import lower layers and itself', () => {
  const text = "import { a } from '~/toolkit/state';\nimport { b } from './b';\nimport { map } from 'rxjs';\n";
  expect(checkImports('src/wallet/pages/a.ts', `${text}import { c } from '../core/c';`)).toEqual([]);
  expect(checkImports('src/wallet/a.test.tsx', "import { bank } from '~standin/bank/bank';")).toEqual([]);
  expect(checkImports('standin/server.ts', "import { port } from '~/host/port';")).toEqual([]);
});

test.each([
  ['a higher layer', "import { a } from '~/wallet/a';", 'src/wallet'],
  ['the same layer', "import type { a } from '~/host/a';", 'src/host'],
  ['a relative path to another folder', "export * from '../wallet/a';", 'src/wallet'],
  ['an import without names', "import '~/wallet/a.css';", 'src/wallet'],
  ['a dynamic import', "const a = () =>\n  import(\n    '~/wallet/a'\n  );", 'src/wallet', 2],
  ['a template string', 'const a = () => import(/* late */ `~/wallet/a`);', 'src/wallet'],
  ['the stand-ins', "import {\n  a,\n} from '~standin/a';", 'standin', 3],
])('reports a forbidden import: %s', (_kind, text, target, line = 1) => {
  expect(checkImports('src/toolkit/a.ts', text)).toEqual([
    `src/toolkit/a.ts:${line} src/toolkit may not import ${target}, which is not on a lower layer.`,
  ]);
});

test("the wallet's pages may import each other, but its core may not import them", () => {
  const text = "import { a } from '~/wallet/pages/budget/a';";
  expect(checkImports('src/wallet/pages/petition/a.ts', text)).toEqual([]);
  expect(checkImports('src/wallet/core/tls/a.ts', text)).toHaveLength(1);
});

test("the wallet's services may not look up who is signed in", () => {
  const text = "import { Injector } from '~/ravel_app/injector/injector';";
  const others = [
    '~/ravel_app/injector/injector.js',
    '~/ravel_app/./injector/injector',
    '~/morvel_core/utils/wallet_client',
  ];
  for (const each of [text, ...others.map((name) => `import { a } from '${name}';`)])
    expect(checkImports('src/wallet/core/tls/a.ts', each)).toHaveLength(1);
  expect(checkImports('src/wallet/core/tls/a.ts', text.replace('import', 'import type'))).toEqual([]);
  expect(checkImports('src/wallet/core/tls/a.test.ts', text)).toEqual([]);
  expect(checkImports('src/wallet/pages/budget/a.ts', text)).toEqual([]);
});

test('reports a folder that has no layer yet', () => {
  expect(checkImports('src/other/a.ts', '')).toEqual([
    'src/other/a.ts:1 src/other has no layer: give it one in tools/layers.mjs.',
  ]);
});

import { expect, test } from 'vitest';
import { findPage } from './find_page';
import { mergeRouters } from './merge_routers';
import { isGroup, type PageRouter } from './page_router';
import { group, shellRoutes, walletRoutes } from './wallet_routes.fixture';

const table = mergeRouters(shellRoutes(), walletRoutes());

function open(name: string) {
  const { name: resolved, levels, params } = findPage(name, table);
  const row = levels.at(-1) as PageRouter;
  const page = isGroup(row) ? undefined : row.builder?.({} as never);
  return [resolved, levels.map((level) => level.path).join(' > '), page, { ...params }];
}

test('finds each page of the wallet by its own path', () => {
  const walk = (rows: readonly PageRouter[], above: string): [string, string][] =>
    rows.flatMap((row): [string, string][] => {
      const path = above + row.path;
      if (isGroup(row)) return walk(row.children, `${path}/`);
      return [[path, String(row.builder?.({} as never))]];
    });
  const wrong = walk(walletRoutes(), '').filter(([path, page]) => {
    const name = path.replace(/:\w+/g, '42').replace(/\/$/, '');
    return open(name)[2] !== page;
  });
  // For "wallet_c2b_transfer/42", the rows ":linkedId" and ":walletId" both match, but they open the same page.
  expect(wrong).toEqual([]);
});

test.each([
  ['', ['summary', '/ > summary', 'summary', {}]],
  ['/payment/qr', ['payment/qr', '/payment/qr', undefined, {}]],
  [
    'petition/wallet_close/view/42',
    ['petition/wallet_close/view/42', 'petition > wallet_close > view/:id', 'view', { id: '42' }],
  ],
  [
    '#//petition/wallet_sell/VIEW/42',
    ['petition/wallet_sell/VIEW/42', 'petition > wallet_sell > view/:id', 'view', { id: '42' }],
  ],
  ['cbr_pm/esia_warning//md_3/x', ['cbr_pm/esia_warning', 'cbr_pm > esia_warning', 'warning', {}]],
  ['cbr_pm/details', ['cbr_pm/details', 'cbr_pm > details/:id', 'details', {}]],
  ['cbr_pm', ['cbr_pm', 'cbr_pm > transfer_registry > list', 'registries', {}]],
  [
    'petition/wallet_c2b_transfer/saveToSign',
    ['petition/wallet_c2b_transfer/saveToSign', 'petition > wallet_c2b_transfer > saveToSign', 'save', {}],
  ],
  ['cbr_pm/details/a%2Fb', ['cbr_pm/details/a%2Fb', 'cbr_pm > details/:id', 'details', { id: 'a/b' }]],
  ['cbr_pm/details/100%', ['cbr_pm/details/100%', 'cbr_pm > details/:id', 'details', { id: '100%' }]],
  ['cbr_pm/details/__proto__', ['cbr_pm/details/__proto__', 'cbr_pm > details/:id', 'details', { id: '__proto__' }]],
])('finds the page and its parameters for the name "%s"', (name, found) => expect(open(name)).toEqual(found));

test("adds a module's rows to the group that contains all of the application's rows", () => {
  const [root] = mergeRouters([group('', 'summary=own', { data: { login: true } })], [group('news', '=other')]);
  expect(findPage('news', [root as PageRouter]).levels.map(({ path, data }) => [path, data])).toEqual([
    ['', { login: true }],
    ['news', undefined],
    ['', undefined],
  ]);
});

test.each(['first', 'view/7', 'news', 'help', 'he'])('finds "%s" although a group has an empty path', (name) => {
  const help = { path: 'help', builder: () => 'help' };
  const rows = [group('', 'first=first view/:id=view'), group('news', '=news'), help];
  const page = findPage(name, rows)
    .levels.at(-1)
    ?.builder?.({} as never);
  expect(String(page).startsWith(name.split('/')[0] as string)).toBe(true);
});

test.each(['nowhere', '@null', 'history', '../petition', `x/${'y'.repeat(100_000)}`])(
  'throws an error for the unknown page $0',
  (name) => {
    expect(() => findPage(name, table)).toThrow('Not found page router for ');
  },
);

test.each([
  ['/news', 'news/view/7', '/news > view/:id'],
  ['news/:year', 'News/2024/view/7', 'news/:year > view/:id'],
  ['news/:year', 'news/2024', 'news/:year > '],
  [':year', '2024/view/7', ':year > view/:id'],
  [':year', '2024', ':year > :month'],
])('finds the rows of a group with the path "%s"', (path, name, levels) => {
  const found = findPage(name, [group(path, ':month=month =first view/:id=view')]).levels;
  expect(found.map((level) => level.path).join(' > ')).toBe(levels);
});

test('a group can redirect to another group', () => {
  const groups = [group('old', '', { redirect: '/new' }), group('new', ':id=page')];
  expect(findPage('old/7', groups).name).toBe('new/7');
});

test('throws an error if redirects form a circle', () => {
  const circle = [
    { path: 'a', redirect: 'b' },
    { path: 'b', redirect: 'a' },
  ];
  expect(() => findPage('a', circle)).toThrow('Not found page router for a');
});

test('merging route tables keeps the existing rows and puts rows that begin with a parameter last', () => {
  const base = [
    group('cbr_pm', 'view/:id=own :walletId=own', { layout: 'simple' }),
    { path: 'summary', builder: () => 'own' },
    { path: 'pdf', builder: () => 'own' },
  ];
  const other = [
    group('cbr_pm', 'view/:id=other edit=other :id=other', { layout: 'other' }),
    { path: 'summary', builder: () => 'other' },
    group('pdf', '=other'),
    group('news', '=other'),
    { path: 'help', builder: () => 'other' },
  ];
  const write = (rows: readonly PageRouter[]): unknown[] =>
    rows.map((row) =>
      isGroup(row) ? [row.path, row.layout, write(row.children)] : `${row.path} ${row.builder?.({} as never)}`,
    );
  expect(write(mergeRouters(base, other))).toEqual([
    ['cbr_pm', 'simple', ['view/:id own', 'edit other', ':walletId own', ':id other']],
    ...['summary own', 'pdf own', 'help other'],
    ['news', undefined, [' other']],
  ]);
});

// Combines the application's route table with the rows of the modules.
import { type GroupPageRouter, isGroup, type PageRouter } from './page_router';

/**
 * Adds the rows of a module to the table. If the table already has a row for a page with the same path, the module's
 * row is ignored. If the table and the module both have a group with the same path, the table's group keeps its
 * settings and rows, and also gets those rows of the module's group whose paths it doesn't have yet. In such a group,
 * rows whose path begins with a parameter (":id") come last. If the whole table is one group with an empty path, the
 * module's rows are added to that group.
 */
export function mergeRouters(base: readonly PageRouter[], other: readonly PageRouter[]): PageRouter[] {
  const [root] = base;
  if (base.length === 1 && root && isGroup(root) && root.path === '') {
    return [{ ...root, children: mergeRouters(root.children, other) }];
  }
  const taken = new Set(base.filter((row) => !isGroup(row)).map((row) => row.path));
  const added = other.filter((row) => !taken.has(row.path));
  const lastGroup = (path: string, rows: readonly PageRouter[]) =>
    rows.findLast((row): row is GroupPageRouter => isGroup(row) && row.path === path);

  const joined = new Set<PageRouter>();
  const merged = base.map((row) => {
    if (!isGroup(row) || lastGroup(row.path, base) !== row) return row;
    const group = lastGroup(row.path, added);
    if (!group) return row;
    joined.add(group);
    return { ...row, children: mergeChildren(row.children, group.children) };
  });
  const rest = added.filter((row) => !joined.has(row));
  return [...merged, ...rest.filter((row) => !isGroup(row)), ...rest.filter(isGroup)];
}

function mergeChildren(own: readonly PageRouter[], others: readonly PageRouter[]): PageRouter[] {
  const paths = new Set(own.map((row) => row.path));
  const all = [...own, ...others.filter((row) => !paths.has(row.path))];
  const isParameter = (row: PageRouter) => row.path.startsWith(':');
  return [...all.filter((row) => !isParameter(row)), ...all.filter(isParameter)];
}

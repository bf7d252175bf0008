// Combines the application's route table with the rows of the modules.
import { type GroupPageRouter, isGroup, type PageRouter } from './page_router';

/**
 * Adds the rows of a module to the application's route table:
 *
 * - If the table has a page with the same path as a row of the module, the module's row is ignored.
 * - If the table and the module have a group with the same path, the two groups are merged. The rows of the table's
 *   group take precedence, and the settings of the module's group are ignored. In the merged group, rows whose path
 *   begins with a parameter, such as ":id", come last.
 * - If the whole table is one group with an empty path, the module's rows are added to that group.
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

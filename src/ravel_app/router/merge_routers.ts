// The application's route table, made of its own rows and those of the modules.
import { type GroupPageRouter, isGroup, type PageRouter } from './page_router';

/**
 * Adds a module's rows. What is there already wins: a row over those with its path, a group over the settings of the
 * module's group with its path, whose rows join it. In such a group the rows for any value (":id") come last. When one
 * group with the empty path holds all of the application's rows, the module's rows join that group.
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

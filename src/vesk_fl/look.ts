// What the bank's pages stand in and look like. The blank first page needs none of it.
export { appLayouts as layouts } from './layout/app_layouts';
export { shellThemes } from './themes/shell_themes';

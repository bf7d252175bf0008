// The layouts and themes of the bank's pages. They are loaded later than the blank first page, which doesn't need them.
export { appLayouts as layouts } from './layout/app_layouts';
export { shellThemes } from './themes/shell_themes';

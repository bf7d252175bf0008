// Theme of the list of a document's files.
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const AttachTheme = defineTheme('AttachTheme', {
  /**
   * What is shown beside a file's name. "size" shows the file type, and the size below the name. "kind" also shows what
   * the file contains, such as a contract. "info" shows only an icon, and "edit" a pie chart of the upload's progress.
   */
  row: data<'size' | 'kind' | 'info' | 'edit'>('size'),
  /** Where the button to add files is. With "none" there is no button. */
  loadPosition: data<'top' | 'none'>('top'),
  spaceBetween: px(2),
  /** The maximum number of files that are shown without scrolling. A longer list has a limited height and scrolls. */
  maxLines: data(5),
  /** The icon of files in rows of the type "info". */
  fileIcon: data('attach_file'),
  fileIconClose: data('close'),
  fileIndicatorColor: cssValue('var(--app-secondary-text-color)'),
  /** The color of the file's name, not of its icon. Used only in rows of the types "info" and "edit". */
  fileIconColor: cssValue('inherit'),
  fileIconBackgroundColor: cssValue('#d92d2d'),
  fileIconHeight: px(32),
  fileIconFontSize: px(12),
});

// The look of a document's files.
import { cssValue, data, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const AttachTheme = defineTheme('AttachTheme', {
  /**
   * What stands beside a file's name: its type, with its size below; its kind, too; only a clip; or a pie that fills
   * while the file is uploaded.
   */
  row: data<'size' | 'kind' | 'info' | 'edit'>('size'),
  /** Where the customer adds files. */
  loadPosition: data<'top' | 'none'>('top'),
  spaceBetween: px(2),
  /** So many files stand on the page as they are. A longer list has a height of its own and scrolls. */
  maxLines: data(5),
  /** The clip. */
  fileIcon: data('attach_file'),
  fileIconClose: data('close'),
  fileIndicatorColor: cssValue('var(--app-secondary-text-color)'),
  /** The colour of names that have no type beside them. */
  fileIconColor: cssValue('inherit'),
  fileIconBackgroundColor: cssValue('#d92d2d'),
  fileIconHeight: px(32),
  fileIconFontSize: px(12),
});

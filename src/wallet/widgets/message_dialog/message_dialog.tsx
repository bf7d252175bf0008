// A dialog with a message and one button.
import { DialogLayoutTheme } from '~/morvel_widgets/layout/dialog_layout_theme';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { layoutOf } from '~/ravel_app/router/layout_resolver';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import css from './message_dialog.module.css';

const themes = [DialogLayoutTheme.with({ borderRadius: 10 })];

/**
 * Resolves when the customer has closed the dialog, in whatever way. Set `isError` if the message is about a failure.
 * It is then bold.
 */
export async function showMessage(
  page: Context,
  message: string,
  button: string,
  { isError = false } = {},
): Promise<void> {
  const dialog = dialogRoute<void>(
    page,
    (close) => (
      <>
        <p class={isError ? css.error : css.message} role="alert">
          {message}
        </p>
        <UiButton onPressed={() => close()}>{button}</UiButton>
      </>
    ),
    {
      dismissible: true,
      label: 'Внимание!',
      layout: (content) => <CascadeTheme themes={themes}>{layoutOf('dialogLayout')(content)}</CascadeTheme>,
    },
  );
  await navigatorOf(page).push(dialog);
}

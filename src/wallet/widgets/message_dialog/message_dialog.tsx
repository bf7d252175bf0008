// A dialog that tells the customer one thing.
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { navigatorOf } from '~/toolkit/navigator';
import type { Context } from '~/toolkit/state';
import css from './message_dialog.module.css';

/** Settles when the customer has closed it, in whatever way. */
export async function showMessage(page: Context, message: string, button: string): Promise<void> {
  const dialog = dialogRoute<void>(
    page,
    (close) => (
      <>
        <p class={css.message} role="alert">
          {message}
        </p>
        <UiButton onPressed={() => close()}>{button}</UiButton>
      </>
    ),
    { dismissible: true, label: 'Внимание!' },
  );
  await navigatorOf(page).push(dialog);
}

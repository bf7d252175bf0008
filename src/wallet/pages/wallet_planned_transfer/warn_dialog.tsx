// A dialog that tells the customer one thing. It ends when it is closed, in whatever way.
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import type { Route } from '~/toolkit/route';
import type { Context } from '~/toolkit/state';
import css from './warn_dialog.module.css';

export function warnDialog(opener: Context, message: string, button: string): Route<void> {
  return dialogRoute<void>(
    opener,
    (close) => (
      <>
        <p class={css.message}>{message}</p>
        <UiButton onPressed={() => close()}>{button}</UiButton>
      </>
    ),
    { dismissible: true, label: 'Внимание!' },
  );
}

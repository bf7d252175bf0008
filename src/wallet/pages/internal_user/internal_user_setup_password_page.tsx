// The dialog in which the customer chooses a password for the wallet's key. Closes with the password, or without a
// value if the customer cancels.
import type { ComponentChildren } from 'preact';
import { Page } from '~/ravel_app/async_page/page';
import { Config } from '~/ravel_app/config/config';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { Injector } from '~/ravel_app/injector/injector';
import { routeOf } from '~/toolkit/route_view';
import css from './internal_user.module.css';
import { PasswordField } from './password_field';
import { PasswordHints } from './password_hints';
import { brokenRules } from './password_rules';

const fields = { password: 'cbr_pm.internal_user.password', repeat: 'cbr_pm.internal_user.repeat' };

export class InternalUserSetupPasswordPage extends FormErrors(ElementsRef(Page)) {
  private readonly password = new FormControl('');
  private readonly repeat = new FormControl('');

  override onInitPage(): void {
    for (const control of [this.password, this.repeat]) {
      this.subscriptions.add(control.valueChanges.subscribe(() => this.clearErrors()));
    }
  }

  override validateForm(): void {
    const password = this.password.value ?? '';
    const broken = brokenRules(password, Injector.get(Config).get('ovant.internal_user.password'));
    if (broken.length > 0) {
      // A field shows only one error, so this error lists all broken rules.
      const message = broken.map((rule) => this.l10n(`cbr_pm.internal_user.validate.${rule}`)).join('\n');
      this.reject({ code: 'invalid', field: fields.password, message });
    }
    if (password !== (this.repeat.value ?? '')) this.reject({ code: 'not_equals', field: fields.repeat });
  }

  build(): ComponentChildren {
    return (
      <div class={css.form}>
        <PasswordField
          name={fields.password}
          label="Пароль"
          control={this.password}
          hasFocus
          hints={<PasswordHints field={fields.password} password={this.password} />}
        />
        <PasswordField name={fields.repeat} label="Повторите пароль" control={this.repeat} />
        <UiButton onPressed={this.confirm}>Продолжить</UiButton>
      </div>
    );
  }

  private readonly confirm = (): void => {
    if (this.validate()) routeOf(this)?.close(this.password.value);
  };
}

// The login at the state services portal. Closes with {"success": true} once the bank has received the portal's token.
import type { ComponentChildren } from 'preact';
import * as v from 'valibot';
import { Page } from '~/ravel_app/async_page/page';
import { Config } from '~/ravel_app/config/config';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import type { Dictionary } from '~/toolkit/dictionary';
import { logFailure } from '~/toolkit/log_failure';
import { routeOf } from '~/toolkit/route_view';
import { type Step, steps } from '~/wallet/core/platform/steps';
import { OAuth } from '~/wallet/widgets/o_auth';

const redirect = v.object({ location: v.string() });

export class LoginEsiaPage extends Page {
  private readonly client = Injector.get(ApiClient);
  private readonly config = Injector.get(Config);
  private readonly path = `${this.config.get('cbr_pm_uri')}/esia`;

  override onInitPage(): void {
    this.setTitle('Авторизация');
  }

  build(): ComponentChildren {
    const { client, config, path } = this;
    const address = new URL(`${client.baseUrl}${path}/auth`);
    if (config.get('wallet.esia.add.redirect') === true) {
      address.searchParams.set('redirect', address.href.replace('/esia/auth', ''));
    }
    return <OAuth initUrl={address.href} onEnd={this.endOAuth} />;
  }

  private readonly endOAuth = (result: Dictionary<string>): void => {
    const login = steps(async (step) => {
      const token = result.code === undefined ? result.esiaAuthToken : await this.tokenFor(result, step);
      if (!token) throw new Error('Отсутствует токен для получения информации');
      // Accept any reply, because it only means that the bank has received the token. The next request will show
      // whether the bank recognises the customer.
      await step(this.client.send('POST', `${this.path}/init`, { body: { token } }));
    });
    const succeed = () => {
      Toast.of(this).show('Авторизация на гос услугах успешно закончена');
      routeOf(this)?.close({ success: true });
    };
    // Don't show the error here, because the page that has opened this login shows one.
    const fail = (failure: unknown) => {
      logFailure('The login at the state services portal failed', failure);
      routeOf(this)?.close();
    };
    this.subscriptions.add(login.subscribe({ next: succeed, error: fail }));
  };

  /** Exchanges the portal's code for a token. The bank returns the token as a query parameter of an address. */
  private async tokenFor(result: Dictionary<string>, step: Step): Promise<string | null> {
    const { code = '', state = '', redirectOAuth } = result;
    const query = new URLSearchParams({ code, state, ...(redirectOAuth && { redirect_url: redirectOAuth }) });
    const reply = await step(this.client.send('GET', `${this.path}/result?${query}`));
    const { location } = v.parse(redirect, reply);
    return new URL(location, this.client.baseUrl).searchParams.get('esiaAuthToken');
  }
}

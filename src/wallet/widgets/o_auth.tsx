// The login at the state services portal. The host opens the portal in a browser over this page, which waits for the
// result.
import type { ComponentChildren } from 'preact';
import { interval, take, takeWhile } from 'rxjs';
import * as v from 'valibot';
import { HostPort } from '~/host/host_port';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';

type Props = {
  /** Address on the bank's server that redirects to the portal. */
  initUrl: string;
  /**
   * Called once, when the portal redirects the customer back to the bank. Receives the query parameters of the
   * redirect, and the login's `redirect_uri` as "redirectOAuth".
   */
  onEnd(result: Dictionary<string>): void;
};

/**
 * Emits every 30 seconds during the login. Each time counts as activity of the customer and keeps the session alive,
 * because the module doesn't notice what the customer does in the browser. Stops after ten minutes, because the
 * customer may no longer be using the phone.
 */
const keepAlive = interval(30_000).pipe(take(20));

const replySchema = v.nullable(v.object({ url: v.pipe(v.string(), v.url()), redirectUri: v.string() }));

/**
 * Opens the portal at once. If the customer leaves the portal without logging in, this page closes without a result.
 */
export class OAuth extends State<Props> {
  private readonly port = Injector.get(HostPort);
  private isOpen = false;

  override initState(): void {
    super.initState();
    this.login();
  }

  override dispose(): void {
    if (this.isOpen) this.port.call('login_browser', 'close').catch(() => {});
    super.dispose();
  }

  build(): ComponentChildren {
    return <StandardProgress />;
  }

  private async login(): Promise<void> {
    this.isOpen = true;
    const redirect = await this.openBrowser();
    this.isOpen = false;
    if (!this.mounted) return;
    if (!redirect) routeOf(this)?.close();
    else {
      const params = Object.fromEntries(new URL(redirect.url).searchParams);
      this.props.onEnd(dictionary(params, { redirectOAuth: redirect.redirectUri }));
    }
  }

  private async openBrowser(): Promise<v.InferOutput<typeof replySchema>> {
    const { trustedCertificates = [] } = Injector.get(ApiClient).securityContext ?? {};
    const session = Injector.find(CheckExpiresSessionService);
    const activity = keepAlive.pipe(takeWhile(() => this.mounted)).subscribe(() => session?.updateSessionServerState());
    try {
      const args = { url: this.props.initUrl, trustedCertificates };
      return v.parse(replySchema, await this.port.call('login_browser', 'open', args));
    } catch (error) {
      console.warn(`The host's login browser failed: ${error instanceof v.ValiError ? 'invalid reply' : error}`);
      return null;
    } finally {
      activity.unsubscribe();
    }
  }
}

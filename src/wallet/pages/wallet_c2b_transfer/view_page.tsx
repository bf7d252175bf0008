// The result of the payment to a merchant, and the way back there.
import { interval, Subscription, take } from 'rxjs';
import { customLaunchUrl } from '~/morvel_core/http/custom_launch_url';
import { clearPetitionRouters } from '~/morvel_core/petitions/clear_petition_routers';
import { safeReturnLink } from '~/morvel_core/sbp/sbp_qr_data';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import { PaymentResultPage } from '../petition/result_page';

/** Leads back to the merchant by itself after a while, or as soon as the customer has read it. */
export class WalletC2bTransferViewPage extends PaymentResultPage {
  /** None when the merchant has given no link that is safe to open, and once it was opened. */
  private redirectUrl: string | undefined;
  private secondsLeft = 0;
  private countdown = Subscription.EMPTY;
  private isReturning = false;

  override onInitPage(): void {
    super.onInitPage();
    this.redirectUrl = safeReturnLink(String(this.params.redirectUrl ?? ''));
    if (this.redirectUrl) this.startTimer();
  }

  protected override viewProps() {
    const timer = String(this.secondsLeft);
    return {
      note: this.redirectUrl && this.l10n('view.redirectTimeoutText', { timer }),
      specificButtonCallback: this.done,
    };
  }

  private startTimer(): void {
    const redirectTimeout = Injector.get(Config).get('ovant.sbp.c2b.redirect_timeout', 'number') ?? 10;
    this.secondsLeft = redirectTimeout;
    this.countdown = interval(1000)
      .pipe(take(redirectTimeout + 1))
      .subscribe({
        next: () => {
          this.secondsLeft = Math.max(this.secondsLeft - 1, 0);
          this.redraw();
        },
        complete: () => this.returnToMerchant(),
      });
    routeOf(this)?.result.then(() => this.countdown.unsubscribe());
  }

  private readonly done = (): void => {
    if (this.redirectUrl) this.returnToMerchant();
    else navigatorOf(this).popUntil(clearPetitionRouters());
  };

  private async returnToMerchant(): Promise<void> {
    this.countdown.unsubscribe();
    if (!this.redirectUrl || this.isReturning) return;
    this.isReturning = true;
    await customLaunchUrl(this.redirectUrl);
    this.redirectUrl = undefined;
    this.redraw();
  }
}

// The tab of the wallet's page with the customer's consents, by their kind. Each is given and withdrawn on a page of its own.
import type { ComponentChildren } from 'preact';
import { finalize, Subscription } from 'rxjs';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { EventService } from '~/ravel_app/event/event_service';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { ChildL10n } from '~/ravel_app/localization/page_texts';
import { dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { type AuthDto, ClientAuthService } from '~/wallet/core/client_auth_service';
import { LoadFailure } from '~/wallet/pages/paged_list/load_failure';
import { clientAuthTexts } from '~/wallet/texts/client_auth';
import { openPage } from '~/wallet/widgets/open_page';
import { consentsChanged } from './consent_form';
import css from './merchant_consents.module.css';

/** Given to merchants alone, by their links. */
const merchantAuthTypes = ['C2BL'];

type Consent = Omit<AuthDto, 'date'>;

export class ClientAuthPage extends UnSubscriber(ChildL10n(L10n(OnInitPage(State)))) {
  /** Nothing while they are being loaded, and when that has failed. */
  private authList: ReadonlyMap<string, readonly Consent[]> | undefined;
  private isLoading = true;
  private loading = Subscription.EMPTY;
  private readonly given = new FormControl(true);
  private readonly notGiven = new FormControl(false);

  locale() {
    return clientAuthTexts;
  }

  onInitPage(): void {
    this.load();
    this.subscriptions.add(Injector.get(EventService).getEvent(consentsChanged).subscribe(this.load));
  }

  build(): ComponentChildren {
    if (this.isLoading) return <Spinner />;
    if (!this.authList) return <LoadFailure onRetry={this.load} />;
    return (
      <ul class={css.kinds}>
        {[...this.authList].map(([authType, consents]) => {
          const isMerchants = merchantAuthTypes.includes(authType);
          if (isMerchants && consents.length === 0) return null;
          const isOpen = !isMerchants && !consents.some(({ currentParticipantId }) => currentParticipantId);
          return (
            <li key={authType} class={css.kind}>
              <span class={css.icon}>
                <Icon name="physical" size={20} />
              </span>
              <div class={css.about}>
                <h2 class={css.kindTitle}>{this.l10n(`wallet_authList.${authType}`)}</h2>
                <ul class={css.participants}>
                  {isOpen && this.participant(consentForBank(authType), this.notGiven)}
                  {consents.map((consent) => this.participant(consent, this.given))}
                </ul>
              </div>
            </li>
          );
        })}
      </ul>
    );
  }

  /** The box stays as it is: what a tap asks for is done on the next page. */
  private participant(authDto: Consent, control: FormControl<boolean>): ComponentChildren {
    const { authId, currentParticipantId, name } = authDto;
    const open = (add: boolean) =>
      openPage(this, 'petition/wallet_change_client_auth', dictionary<unknown>({ authDto, add }));
    return (
      <li key={authId}>
        <UiCheckbox control={control} onChanged={open}>
          {currentParticipantId ? this.l10n('wallet_access_contract_bankName') : name}
        </UiCheckbox>
      </li>
    );
  }

  private readonly load = (): void => {
    this.loading.unsubscribe();
    this.isLoading = true;
    this.authList = undefined;
    this.redraw();
    const done = () => {
      this.isLoading = false;
      this.redraw();
    };
    const show = (authList: ReadonlyMap<string, readonly Consent[]>) => {
      this.authList = authList;
    };
    const consents = Injector.get(ClientAuthService).getClientAuthList().pipe(finalize(done));
    this.loading = consents.subscribe({ next: show, error: (failure) => console.warn(`${failure}`) });
    this.subscriptions.add(this.loading);
  };
}

/** The one that the customer can still give. */
function consentForBank(authType: string): Consent {
  return { authType, authId: '', participantId: '', name: '', currentParticipantId: true };
}

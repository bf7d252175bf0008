// The dialog in which the customer confirms a document, and what follows from how it ends.
import type { ComponentChildren, ComponentType } from 'preact';
import { clearPetitionRouters } from '~/morvel_core/petitions/clear_petition_routers';
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { PetitionService } from '~/morvel_core/petitions/petition_service';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { DialogLayout } from '~/morvel_widgets/layout/dialog_layout';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { OtpHandler } from '~/otp_handler/otp_handler';
import { OnWillPopScope } from '~/ravel_app/async_page/on_will_pop_scope';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import type { ServerErrorList } from '~/ravel_app/forms/form_error';
import { Injector } from '~/ravel_app/injector/injector';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { L10n } from '~/ravel_app/localization/l10n';
import { dictionary } from '~/toolkit/dictionary';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import { type Context, nearest, State } from '~/toolkit/state';
import css from './confirm_doc.module.css';
import { Confirmation, type ProviderProps, type SigningService } from './confirmation';
import { NoneProvider } from './none_provider';
import { SmsOtpProvider } from './sms_otp_provider';

type Petition = {
  documentId: string | undefined;
  /** The code of the document's type. */
  typeCode: string;
  /** Runs once the document is signed. Without it the document's own page takes the place of all pages. */
  onSuccess?(): void;
  /** Gets what the bank refuses, for the page to show. Without it the customer reads it in the dialog. */
  onError?(errors: ServerErrorList): void;
};

type Props = Petition & {
  service: SigningService;
  /** With true the customer leaves while the bank is still at work on the document. */
  close(isChecking?: boolean): void;
};

/** How the customer can confirm, by the bank's names for it. */
const signProviders = new Map<string, ComponentType<ProviderProps>>([
  ['sms_otp', SmsOtpProvider],
  ['none', NoneProvider],
]);

export class ConfirmDoc extends OnWillPopScope(L10n(State<Props>)) {
  private readonly confirmation = new Confirmation({
    service: this.props.service,
    documents: this.props.documentId ? [{ id: this.props.documentId, operationType: this.props.typeCode }] : [],
    smsCodes: Injector.get(OtpHandler).receiveOTP(),
    text: this.l10n,
    onError:
      this.props.onError &&
      ((errors) => {
        this.props.close();
        this.props.onError?.(errors);
      }),
  });

  /**
   * The dialog has closed itself when `onSuccess` or `onError` runs; neither does when the customer leaves. Who leaves
   * while it is unknown whether the document is signed leaves the document's pages too, so that it isn't signed again:
   * then the answer is true. The promise settles after all that.
   */
  static async open(opener: Context, petition: Petition): Promise<boolean> {
    const form = opener instanceof PetitionForm ? opener : nearest(opener, PetitionForm);
    const service = form?.petitionService ?? Injector.get(PetitionService);
    const dialog = dialogRoute<boolean>(
      opener,
      (close) => <ConfirmDoc {...petition} service={service} close={close} />,
      {
        label: 'Подтверждение',
        layout: (content) => <DialogLayout>{content}</DialogLayout>,
        arguments: dictionary({ isConfirmWindowDialog: true }),
      },
    );
    const navigator = navigatorOf(opener);
    const isChecking = await navigator.push(dialog);
    const page = routeOf(opener);
    if (!isChecking || !page?.owner) return false;
    navigator.popUntil((route) => route === page);
    navigator.popUntil(clearPetitionRouters());
    return true;
  }

  override initState(): void {
    super.initState();
    this.confirmation.steps.subscribe(({ name }) => (name === 'done' ? this.finish() : this.redraw()));
    this.confirmation.ask();
    // Not only when the dialog is out of sight: nothing may follow once the customer has left it.
    routeOf(this)?.result.then(() => this.confirmation.end());
  }

  onWillPopScope(): boolean {
    const { name } = this.confirmation.step;
    if (name === 'signing') {
      // First the customer gets to read what leaving now means.
      this.confirmation.check();
      return false;
    }
    if (name === 'checking') this.props.close(true);
    return true;
  }

  build(): ComponentChildren {
    const { confirmation, l10n } = this;
    const { step, data } = confirmation;
    const cancel = () => this.props.close();
    if (step.name === 'checking') {
      const [title, text] = [l10n('loginConfirm.checking'), l10n('confirmOperation.error.сonfirmationNotReceived')];
      return this.notice(title, text, () => this.props.close(true), <StandardProgress />);
    }
    if (step.name === 'failed') {
      const texts = step.errors.map((error) => getErrorMessage(this, error));
      return this.notice(l10n('loginConfirm.notDone'), texts.join('\n'), cancel);
    }
    if (!data) return <StandardProgress />;
    const Provider = signProviders.get(data.providerType ?? '');
    if (!Provider) return this.notice(l10n('loginConfirm.notDone'), 'Провайдер не найден.', cancel);
    return <Provider confirmation={confirmation} cancel={cancel} />;
  }

  private notice(title: string, text: string, leave: () => void, progress?: ComponentChildren): ComponentChildren {
    return (
      <div class={css.confirm} role="alert">
        <h1>{title}</h1>
        {progress}
        <p>{text}</p>
        <UiButtons>
          <UiButton variant="light" onPressed={leave}>
            {this.l10n('loginConfirm.btnClose')}
          </UiButton>
        </UiButtons>
      </div>
    );
  }

  private finish(): void {
    const { documentId = '', typeCode, onSuccess = () => this.showDocument(typeCode, documentId), close } = this.props;
    close();
    onSuccess();
  }

  private showDocument(...names: string[]): void {
    const [type, id] = names.map(encodeURIComponent);
    navigatorOf(this)
      .pushNamedAndRemoveUntil(`petition/${type}/view/${id}`, () => false)
      .catch(console.error);
  }
}

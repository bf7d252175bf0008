// The page of an operation on the wallet itself: what the customer must know and agree to, the wait, and the result. What
// differs between the operations stands in operations.ts.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { OnWillPopScope } from '~/ravel_app/async_page/on_will_pop_scope';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { HtmlText } from '~/ravel_app/html/html_text';
import { Injector } from '~/ravel_app/injector/injector';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { routeOf } from '~/toolkit/route_view';
import { cbrMapErrors } from '~/wallet/core/wallet_errors';
import { WalletIdentity } from '~/wallet/core/wallet_identity';
import { leaveToHost, OperationPage } from './operation_page';
import type { Operation } from './operations';
import { ResultView } from './result_view';
import css from './wallet_management.module.css';

/** Opened with "fromClose" it ends with true after a success, in place of showing it. */
export class ManagementPage extends OnWillPopScope(OperationPage) {
  declare readonly props: { operation: Operation };
  hasFailed = false;
  blocs = () => [new WarningView(this), new ProcessView(this), new DoneView(this)];

  get successSetting(): string | undefined {
    return this.props.operation.successSetting;
  }

  async onInitPage(): Promise<void> {
    const { title, admit } = this.props.operation;
    RouterLayout.of(this)?.setTitle(this.l10n(title));
    if (!admit) return;
    this.bloc = ProcessView;
    if (await admit(this)) this.bloc = WarningView;
    else routeOf(this)?.close();
  }

  /** A wallet that is out of reach has no page to go back to. */
  onWillPopScope(): boolean {
    const isOver = this.currentBloc === DoneView && this.props.operation.endsAccess === true;
    if (isOver) leaveToHost();
    return !isOver;
  }

  override validateForm(): void {
    if (!this.consent.value) this.reject({ code: 'not_checked', field: 'agreement' });
  }

  run(): Observable<unknown> {
    const { run, process } = this.props.operation;
    if (process) this.bloc = ProcessView;
    return run(this);
  }

  showResult(): void {
    if (this.params.fromClose === true || !this.props.operation.success) routeOf(this)?.close(true);
    else this.bloc = DoneView;
  }

  /** Where the key's password was not given, nothing was tried: the customer still can. */
  protected override showFailure(failure: unknown): void {
    this.hasFailed = this.props.operation.failure !== undefined && cbrMapErrors(failure).length > 0;
    this.bloc = this.hasFailed ? DoneView : WarningView;
    if (!this.hasFailed) super.showFailure(failure);
  }
}

class WarningView extends BLocBuilder<ManagementPage> {
  build(): ComponentChildren {
    const { state } = this;
    const { l10n, consent } = state;
    const { message, personMessage, accept, cancel } = state.props.operation;
    const texts = [...message, ...(personMessage && !Injector.get(WalletIdentity).isUl ? [personMessage] : [])];
    const buttons = (
      <>
        <UiErrors theme={{ hideEmpty: true }} />
        <UiButton loading={state.busy} onPressed={state.start}>
          {l10n(accept)}
        </UiButton>
        {cancel && (
          <UiButton variant="light" onPressed={() => routeOf(state)?.close()}>
            {l10n(cancel)}
          </UiButton>
        )}
      </>
    );
    return (
      <FormDocumentScaffold buttons={buttons}>
        <Title>{l10n('alert')}</Title>
        {texts.map((key) => (
          <HtmlText key={key} class={css.message} text={l10n(key)} />
        ))}
        <WidgetBlock name="agreement" rowSpacing>
          <UiCheckbox name="agreement" control={consent}>
            {l10n('agreeCheck')}
          </UiCheckbox>
        </WidgetBlock>
      </FormDocumentScaffold>
    );
  }
}

class ProcessView extends BLocBuilder<ManagementPage> {
  build(): ComponentChildren {
    const { busy, l10n, props } = this.state;
    return (
      <div class={css.process} role="status">
        <StandardProgress />
        {busy.value && <p>{l10n(props.operation.process ?? '')}</p>}
      </div>
    );
  }
}

class DoneView extends BLocBuilder<ManagementPage> {
  build(): ComponentChildren {
    const { hasFailed, l10n, props } = this.state;
    const { success = '', failure = '' } = props.operation;
    return <ResultView text={l10n(hasFailed ? failure : success)} hasFailed={hasFailed} />;
  }
}

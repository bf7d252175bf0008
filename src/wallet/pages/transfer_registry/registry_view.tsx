// A registry with what can be done about it: as the bank has read it from the file, and later on its own page.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import { Progress } from '~/morvel_core/progress/progress';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiTextButton } from '~/ravel_app/controls/ui_button/ui_text_button';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { Toast } from '~/ravel_app/toast/toast';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { deleteRegistry, downloadRegistry, type TransferRegistryDto } from '~/wallet/core/payments/transfer_registries';
import { PetitionButtonSpacing } from '~/wallet/widgets/button_spacing';
import { orNothing } from '~/wallet/widgets/loaded';
import { openPage } from '~/wallet/widgets/open_page';
import css from './registry_pages.module.css';
import { RegistryRows } from './registry_rows';

type Props = {
  registry: TransferRegistryDto;
  /** It was uploaded just now. */
  isNew?: boolean;
  onDeleted(): void;
};

export class RegistryView extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { registry, isNew = false } = this.props;
    const { paymentId, state } = registry;
    const isUnsent = isNew || state === 'UPLOADED';
    const buttons = (
      <>
        {isUnsent && <UiButton onPressed={paymentId ? this.send : undefined}>{this.l10n('sendButton')}</UiButton>}
        <UiButton variant="light" onPressed={() => routeOf(this)?.close()}>
          {this.l10n('backButton')}
        </UiButton>
      </>
    );
    return (
      <PetitionButtonSpacing>
        <FormDocumentScaffold buttons={buttons}>
          {isNew && <Title>{this.l10n('import.resultTitle')}</Title>}
          <RegistryRows registry={registry} isNew={isNew} />
          {!isNew && state === 'PROCESSED' && this.action('details.download', 'download', this.download)}
          {isUnsent && this.action('deleteButton', 'trash', this.delete)}
        </FormDocumentScaffold>
      </PetitionButtonSpacing>
    );
  }

  private action(label: string, icon: string, run: (paymentId: string) => void): ComponentChildren {
    const { paymentId } = this.props.registry;
    return (
      <WidgetBlock rowSpacing showErrors={false}>
        <UiTextButton variant="suffixIcon" icon={icon} onTap={paymentId ? () => run(paymentId) : undefined}>
          {this.l10n(label)}
        </UiTextButton>
      </WidgetBlock>
    );
  }

  private readonly send = (): void => {
    const { paymentId } = this.props.registry;
    openPage(this, `cbr_pm/transfer_registry/send/${encodeURIComponent(String(paymentId))}`);
  };

  private readonly download = (paymentId: string): void => this.run(downloadRegistry(paymentId));

  private readonly delete = (paymentId: string): void =>
    this.run(deleteRegistry(paymentId), () => {
      Toast.of(this).show(
        <span class={css.done}>
          <span class={css.tick}>
            <Icon name="accept" size={12} />
          </span>
          {this.l10n('import.deleteToast')}
        </span>,
      );
      this.props.onDeleted();
    });

  /** The request gives whether the bank has done it. If not, the customer is told. */
  private run(request: Observable<boolean>, succeed = () => {}): void {
    Progress.showProgress(this);
    orNothing(request).subscribe((isDone) => {
      Progress.hideProgress(this);
      if (!this.mounted) return;
      if (isDone) succeed();
      else Toast.of(this).show(this.l10n('unmappedError'));
    });
  }
}

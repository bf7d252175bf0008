// The page of an ordered statement. It shows what was ordered, the state of the order, and the files once they are
// ready.
import type { ComponentChildren } from 'preact';
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { Title } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import type { Dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { LoadFailure } from '~/wallet/widgets/loaded';
import { type ViewRow, viewRows } from '~/wallet/widgets/view_rows/view_rows';
import { orderState } from './order_state';
import { OrderedFiles } from './ordered_files';

type Props = {
  /** Rows for the document's fields, except for its name. */
  rows: readonly ViewRow<Dictionary>[];
};

export class OrderHistoryPage extends PetitionForm(State<Props>) {
  /**
   * The beginning of the server's paths for the files that the customer has attached. The ordered statement itself has
   * another path, which `OrderedFiles` sets.
   */
  override moduleApiPrefix = Injector.get(Config).get('cbr_pm_uri');
  blocs = () => [new OrderHistoryView(this)];

  get code(): string {
    return String(this.data.code);
  }

  override initState(): void {
    super.initState();
    this.setTitle(this.l10n('title'));
  }

  /** Redraws the page, so that it shows an error if the order couldn't be loaded. */
  onInitPage(): void {
    this.redraw();
  }
}

const name: ViewRow<Dictionary> = { label: 'docName', value: ({ docName }, l10n) => docName || l10n('docName') };

class OrderHistoryView extends BLocBuilder<OrderHistoryPage> {
  build(): ComponentChildren {
    const { state: page } = this;
    const { l10n, petitionInfo, attachments, props } = page;
    if (!petitionInfo) {
      const { loadError } = page;
      const failure = Boolean(loadError) && <LoadFailure failure={loadError} onRetry={() => page.runInit()} />;
      return <FormDocumentScaffold>{failure}</FormDocumentScaffold>;
    }
    const progress: ViewRow<Dictionary> = {
      label: 'state',
      value: () => petitionInfo.state && l10n(`state.${orderState(petitionInfo)}`),
      optional: true,
    };
    return (
      <FormDocumentScaffold>
        <Title>{l10n('history_view.title')}</Title>
        {viewRows(page, [name, ...props.rows, progress], page.fields, ['history_view.'])}
        <OrderedFiles title={l10n('history_view.files')} attachments={attachments} />
      </FormDocumentScaffold>
    );
  }
}

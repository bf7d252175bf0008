// How an operation on the wallet itself has ended. From here the customer goes back to the bank's own screens.
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { leaveToHost } from '~/wallet/widgets/operation_page';
import { ResultHeader } from '~/wallet/widgets/result/result_header';

export function ResultView({ text, hasFailed = false }: { text: string; hasFailed?: boolean }) {
  return (
    <FormDocumentScaffold buttons={<UiButton onPressed={leaveToHost}>Готово</UiButton>}>
      <ResultHeader
        icon="digital_ruble"
        badge={hasFailed ? 's_decline' : 'success'}
        title={text}
        hasFailed={hasFailed}
      />
    </FormDocumentScaffold>
  );
}

// Shows the result of an operation that isn't a payment, such as blocking the wallet or sending a transfer registry.
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { leaveToHost } from '~/wallet/widgets/operation_page';
import { ResultHeader } from './result_header';

type Props = {
  text: string;
  hasFailed?: boolean;
  /** Called when the customer taps "Готово". By default the customer returns to the host's own screens. */
  onDone?(): void;
};

export function ResultView({ text, hasFailed = false, onDone = leaveToHost }: Props) {
  return (
    <FormDocumentScaffold buttons={<UiButton onPressed={onDone}>Готово</UiButton>}>
      <ResultHeader
        icon="digital_ruble"
        badge={hasFailed ? 's_decline' : 'success'}
        title={text}
        titleSize={22}
        hasFailed={hasFailed}
      />
    </FormDocumentScaffold>
  );
}

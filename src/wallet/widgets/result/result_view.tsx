// How an operation on the wallet itself, or with a registry, has ended.
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { leaveToHost } from '~/wallet/widgets/operation_page';
import { ResultHeader } from './result_header';

type Props = {
  text: string;
  hasFailed?: boolean;
  /** Where "Готово" leads: back to the bank's own screens, unless given. */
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

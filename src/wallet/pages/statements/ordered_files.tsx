// The list of files that the bank has prepared for an order. A tap opens a file.
import type { AttachmentInfo } from '~/morvel_core/petitions/petition_info';
import { AttachFiles } from '~/morvel_widgets/attach_files/attach_files';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { ProxyTlsApiClient } from '~/wallet/core/tls/proxy_tls_api_client';

type Props = { title: string; attachments: FormControl<readonly AttachmentInfo[]> };

export function OrderedFiles({ title, attachments }: Props) {
  if (!attachments.value?.length) return null;
  return (
    <>
      <Title>{title}</Title>
      <WidgetBlock columnSpan={2} showErrors={false}>
        <AttachFiles
          attachments={attachments}
          downloadUrl="/cbr_pm/order_report/download?fileId={{fileId}}"
          apiClient={Injector.get(ProxyTlsApiClient)}
        />
      </WidgetBlock>
    </>
  );
}

// Shows what the certificate of the wallet's key contains.
import type { ComponentChildren } from 'preact';
import { defer, finalize, map } from 'rxjs';
import { Progress } from '~/morvel_core/progress/progress';
import { Title, ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Page } from '~/ravel_app/async_page/page';
import { Injector } from '~/ravel_app/injector/injector';
import { Toast } from '~/ravel_app/toast/toast';
import { routeOf } from '~/toolkit/route_view';
import { parseTbsCertificate, type TbsCertificate } from '~/wallet/core/certificates/certificate_reader';
import { getUserCert } from '~/wallet/core/certificates/certificates';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';

/** The parts of the issuer's and the subject's name to show, as object identifiers in display order. */
const nameParts = {
  issuer: ['2.5.4.42', '2.5.4.12', '2.5.4.9', '2.5.4.6', '2.5.4.8', '2.5.4.7', '2.5.4.10', '2.5.4.3'],
  subject: ['2.5.4.6', '2.5.4.10', '2.5.4.3', '2.5.4.7', '2.5.4.11'],
};

/** The signature algorithm, which is the same for all wallet certificates. */
const algorithm = '1.2.643.7.1.1.3.2';

export class CertInfoPage extends Page {
  private certificate: TbsCertificate | undefined;

  override onInitPage(): void {
    this.setTitle('О сертификате');
    Progress.showProgress(this);
    const certificate = defer(() => getUserCert(Injector.get(WalletState))).pipe(
      map(parseTbsCertificate),
      finalize(() => Progress.hideProgress(this)),
    );
    const show = (read: TbsCertificate) => {
      this.certificate = read;
      this.redraw();
    };
    this.subscriptions.add(certificate.subscribe({ next: show, error: this.fail }));
  }

  build(): ComponentChildren {
    const { certificate } = this;
    return (
      <FormDocumentScaffold>
        <Title>{this.text('baseInfo')}</Title>
        <ViewBlock label={this.text('serialNumber')} value={certificate?.serialNumber} />
        <ViewBlock label={this.text('version')} value={certificate?.version} />
        <ViewBlock label={this.text('algorithm')} value={certificate && algorithm} />
        <Title>{this.text('available')}</Title>
        <ViewBlock label={this.text('notBefore')} value={certificate && formatTime(certificate.notBefore)} />
        <ViewBlock label={this.text('notAfter')} value={certificate && formatTime(certificate.notAfter)} />
        {this.name('issuer')}
        {this.name('subject')}
      </FormDocumentScaffold>
    );
  }

  private name(owner: keyof typeof nameParts): ComponentChildren {
    const labels = this.l10nTable<Readonly<Record<string, string>>>(`wallet_cert_info.${owner}`) ?? {};
    return (
      <>
        <Title>{labels.title}</Title>
        {nameParts[owner].map((part) => (
          <ViewBlock key={part} label={labels[part] ?? part} value={this.certificate?.[owner].get(part)} />
        ))}
      </>
    );
  }

  private text(key: string): string {
    return this.l10n(`wallet_cert_info.${key}`);
  }

  private readonly fail = (failure: unknown): void => {
    // Show no message if the customer has declined to enter the key's password. `cbrMapErrors` then returns no errors.
    if (cbrMapErrors(failure).length > 0) Toast.of(this).show(this.l10n('unmappedError'));
    routeOf(this)?.close();
  };
}

/** Formats the time in UTC, as in the certificate. */
function formatTime(time: Date): string {
  return time.toISOString().replace(/^(\d+)-(\d+)-(\d+)T([\d:]+).*$/, '$3.$2.$1 $4');
}

// The pages that open a wallet, and give it new keys.
import { type ComponentType, h } from 'preact';
import type { PageRouter, PageRow } from '~/ravel_app/router/page_router';

const locale = async () => (await import('../wallet_agreement/texts')).texts;

const page = (path: string, load: () => Promise<ComponentType>): PageRow => ({
  path,
  locale,
  loader: async () => {
    const Page = await load();
    return () => h(Page, {});
  },
});
const issuePage = async () => (await import('./issue_page')).CbrPmIssue;

/** Under "petition/". */
export const agreementRoutes: PageRouter = {
  path: 'wallet_agreement',
  children: [
    page('', async () => (await import('../wallet_agreement/agreement_page')).CbrPmAgreementEditPage),
    page('issue/:id', issuePage),
    page('genCert/:id', async () => (await import('./gen_cert_page')).GenCertPage),
  ],
};

/** Under "cbr_pm/". */
export const issueRoutes: readonly PageRouter[] = [
  page('esia', async () => (await import('../login_esia/login_esia_page')).LoginEsiaPage),
  page('issue/certs_ready', async () => (await import('./hand_issue_page')).HandIssuePage),
  page('issue/:reissue', issuePage),
];

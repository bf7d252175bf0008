// The pages on which consents are given and withdrawn, for the route table.
import { WalletChangeClientAuthEditPage } from './consent_page';
import { WalletCreateSubscriptionEditPage } from './subscription_page';
import { texts } from './texts';

export const walletChangeClientAuthModule = {
  texts,
  edit: () => <WalletChangeClientAuthEditPage />,
  subscription: () => <WalletCreateSubscriptionEditPage />,
};

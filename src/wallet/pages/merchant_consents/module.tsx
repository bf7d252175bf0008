// The pages of the customer's consents, for their rows in the route table.
import { WalletChangeClientAuthEditPage } from './consent_page';
import { WalletCreateSubscriptionEditPage } from './subscription_page';
import { texts } from './texts';

export const walletChangeClientAuthModule = {
  texts,
  edit: () => <WalletChangeClientAuthEditPage />,
  subscription: () => <WalletCreateSubscriptionEditPage />,
};

// The pages for closing the wallet, for the route table.
import { WalletCloseEditPage } from './edit_page';
import { WalletCloseSignPage } from './sign_page';
import { texts } from './texts';
import { WalletCloseViewPage } from './view_page';

export const walletCloseModule = {
  texts,
  edit: () => <WalletCloseEditPage />,
  sign: () => <WalletCloseSignPage />,
  view: () => <WalletCloseViewPage />,
};

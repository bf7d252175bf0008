// The pages with the customer's data on the platform, for the route table.
import { ContactChangePage } from './contact_change_page';
import { RegistrationDataPage } from './edit_page';
import { texts } from './texts';

export const registrationDataModule = {
  texts,
  edit: () => <RegistrationDataPage />,
  dialog: () => <ContactChangePage />,
};

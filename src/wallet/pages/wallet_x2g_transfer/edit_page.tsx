// The payment of a tax, a fee or the like from the wallet to the state budget.
import type { ComponentChildren } from 'preact';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { PetitionField } from '~/morvel_core/petitions/petition_field';
import { words } from '~/morvel_core/utils/json_record';
import { InputBlock, Title } from '~/morvel_widgets/doc_scaffold/blocks';
import { Config } from '~/ravel_app/config/config';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { UiSelect } from '~/ravel_app/controls/ui_select/ui_select';
import { UiTooltipWidget } from '~/ravel_app/controls/ui_tooltip/ui_tooltip_widget';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { WalletIdentity } from '~/wallet/core/wallet_identity';
import { PaymentEditPage } from '../petition/edit_page';
import { FoldedBlock } from '../petition/folded_block';
import { AmountBlock, PayerBlock, PurposeBlock } from '../petition/payment_fields';
import { type TaxDictionary, type TaxRecord, taxRecords } from './tax_dictionaries';

/** The document's fields of text, besides the purpose. */
const fieldNames = words(
  'payerName payerInn payerKpp factPayerName factPayerInn factPayerKpp factPayerIdentifier',
  'payeeAccountNumber payeeBankBic payeeBankAccountNumber payeeInn payeeKpp payeeName factPayeeName',
  'uin kpr upno tax101 tax104 tax105 tax106 tax107 tax108 tax109',
);
type FieldName = (typeof fieldNames)[number];

type Input = { field: FieldName; type?: string; maxLength?: number };
const digits = (field: FieldName, maxLength: number): Input => ({ field, type: 'stringInteger', maxLength });
const lines = (field: FieldName, maxLength?: number): Input => ({ field, type: 'textarea', maxLength });

const factPayerInputs = [{ field: 'factPayerName', maxLength: 160 }, digits('factPayerInn', 12), digits('factPayerKpp', 9)];

/** What has to be filled in, and the lengths that are right where only some are. */
const requiredFields: readonly [field: string, ...lengths: number[]][] = [
  ['tax101'],
  ['payeeName'],
  ['payeeAccountNumber', 20],
  ['payeeInn', 10, 12],
  ['payeeKpp', 9],
  ['factPayeeName'],
  ['payeeBankBic'],
  ['payeeBankAccountNumber', 20],
  ['purpose'],
  ['uin'],
  ['tax104'],
  ['tax105'],
  ['tax106'],
  ['tax107'],
  ['tax108'],
  ['tax109'],
];

// The rows of the page with the customer's data, except for phone numbers and e-mail addresses.
import type { CbrPm } from '~/morvel_core/product/cbr_pm';
import { dateToString, localDateFormat } from '~/ravel_app/date_utils/date_format';
import type { RegistrationData } from '~/wallet/core/wallet/registration_data';
import { isPerson, isUl } from '~/wallet/widgets/view_rows/row_conditions';
import type { ViewRow } from '~/wallet/widgets/view_rows/view_rows';

type Row = ViewRow<RegistrationData & { readonly wallet: CbrPm | undefined }>;

const isSoleTrader = ({ ogrn }: RegistrationData) => isUl() && ogrn?.length === 15;
const isOrganisation = ({ ogrn }: RegistrationData) => isUl() && ogrn?.length !== 15;

/** Returns the owner's name with only the first letter of the surname. */
const ownerName = ({ firstName, middleName, lastName }: RegistrationData) =>
  [firstName, middleName, lastName && `${lastName.charAt(0)}.`].filter(Boolean).join(' ');

export const ownerRows: readonly Row[] = [
  { label: 'walletNumber', value: ({ wallet }) => wallet?.number, when: isUl },
  { label: 'walletState', value: ({ wallet }, l10n) => wallet?.state && l10n(`walletStates.${wallet.state}`) },
  { label: 'contractNumber', field: 'agreementNumber' },
  { label: 'docIssueDate', value: ({ agreementDate = '' }) => dateToString(localDateFormat.parse(agreementDate)) },
  { label: 'pam', value: ownerName, when: isPerson },
  { label: 'corporateFullName', field: 'name', when: isUl },
  { label: 'shortName', when: isUl },
  { label: 'orgnip', field: 'ogrn', when: isSoleTrader },
  { label: 'orgn', field: 'ogrn', when: isOrganisation },
  { label: 'inn', when: isUl },
  { label: 'kpp', optional: true, when: isUl },
  { label: 'ipAddress', field: 'address', when: isSoleTrader },
  { label: 'corporateAddress', field: 'address', when: isOrganisation },
];

export const passportRows: readonly Row[] = [
  { label: 'passport.docName', field: 'docTypeName' },
  { label: 'passport.number', value: ({ docSeries = '', docNumber = '' }) => `${docSeries} ${docNumber}` },
  { label: 'passport.issuePlace', field: 'issuingAuthrty' },
  { label: 'passport.deptCd', field: 'deptCd' },
  { label: 'passport.issueDate', value: ({ docDate }) => dateToString(docDate) },
];

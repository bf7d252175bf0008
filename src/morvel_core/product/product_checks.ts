// The checks that the configuration can use in rules for products. For example, the rule "positiveBalance" calls the
// check of that name. Some checks search all of the customer's products for related ones.
import { isAccount } from './bank_products';
import type { Product } from './product';

type Check = (product: Product, products: readonly Product[]) => boolean;

const isOpen = (category: Product['category'], number?: string) => (product: Product) =>
  product.category === category && product.state === 'open' && product.number === number;

const isLoanCard: Check = (product, products) =>
  (product.category === 'card' || product.category === 'account') &&
  products.some(
    (loan) =>
      loan.category === 'loan' && loan.state === 'open' && loan.overdraft && loan.repaymentAccount === product.number,
  );

export const productChecks = new Map<string, Check>(
  Object.entries({
    card: (product) => product.category === 'card',
    account: isAccount,
    deposit: (product) => product.category === 'deposit',
    loan: (product) => product.category === 'loan',
    keepraAccount: (product) =>
      isAccount(product) && product.type !== 'metal' && product.attributes.get('keepraAccount') === '1',
    depositAccount: (product, products) => isAccount(product) && products.some(isOpen('deposit', product.number)),
    cardsAccount: (product, products) => isAccount(product) && products.some(isOpen('card', product.number)),
    anyCardsAccount: (product, products) =>
      isAccount(product) && products.some(({ category, number }) => category === 'card' && number === product.number),
    allAnyCardsAccount: (product) => isAccount(product) && product.type === 'card',
    loanForCreditCard: (product, products) =>
      product.category === 'loan' &&
      product.overdraft === true &&
      products.some(isOpen('card', product.repaymentAccount)),
    loanCard: isLoanCard,
    positiveBalance: (product) => product.availableBalance > 0,
    loanAccount: isLoanCard,
    loanCardAccount: (product, products) =>
      isLoanCard(product, products) && products.some(isOpen('card', product.number)),
  } satisfies Record<string, Check>),
);

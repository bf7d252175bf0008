import { expect, test } from 'vitest';
import { mergeDeep } from '~/ravel_app/localization/merge_deep';
import { paymentNames } from '~/wallet/pages/payments';
import { historyTexts } from '~/wallet/texts/history';
import { startPages } from '~/wallet/widgets/pages.fixture';
import { OperationItem } from './operation_item';

test('a type of operation that the platform has added since has a name too', async () => {
  const items = ['BUY', 'NEW', undefined].map((operationType) => (
    <OperationItem key={operationType} operation={{ amount: 1, operationType }} onTap={() => {}} />
  ));
  const { root } = await startPages({ history: items }, ['history'], mergeDeep(historyTexts, paymentNames));
  expect([...root.querySelectorAll('b')].map((name) => name.textContent)).toEqual([
    'Пополнение',
    'Операция',
    'Операция',
  ]);
});

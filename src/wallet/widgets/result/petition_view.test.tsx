// The result of an operation: its details, and where its button leads.
import { EMPTY, of, throwError } from 'rxjs';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { WalletPetition } from '~/morvel_core/petitions/petition_service';
import { Injector } from '~/ravel_app/injector/injector';
import { startPages } from '~/wallet/widgets/pages.fixture';
import { settled } from '~standin/driver/mount';
import { touch } from '~standin/driver/tapping';
import { PetitionView } from './petition_view';

const details = 'Информация об операции';
const texts = {
  view: { successText: 'Перевод выполнен', detailBlockHeader: { collapse: details, expanded: details } },
  btnNextRoute: 'Готово',
  amount: 'Сумма',
  purpose: 'Назначение',
};
const petitionInfo = vi.fn();

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  Injector.rootProviders.set(WalletPetition, { petitionInfo });
  onTestFinished(() => {
    Injector.rootProviders.clear();
    vi.restoreAllMocks();
  });
});

test('the button closes the document’s pages and leaves exactly one copy of the wallet’s page open', async () => {
  const view = 'petition/wallet_sell/view/5';
  const pages = {
    [view]: <PetitionView nextRoute="cbr_pm/details/7" id="5" code="wallet_sell" specificBody="Сумма" />,
  };
  const { names } = await startPages(pages, ['summary', 'cbr_pm/details/7', 'petition/wallet_sell', view], texts);
  await touch(page.getByText('Готово'));
  await settled();
  expect(names()).toEqual(['summary', 'cbr_pm/details/7']);
  expect(petitionInfo).not.toHaveBeenCalled();
});

test.each([
  ['works', of({ fields: { amount: 1500, purpose: 'Подарок', payeeName: null } }), 'Сумма1 500.00 ₽НазначениеПодарок'],
  ['fails', throwError(() => new Error('no connection')), ''],
  ['ends without a reply', EMPTY, ''],
])('hides the spinner and shows the result when the request for the details %s', async (_case, reply, shown) => {
  petitionInfo.mockReturnValue(reply);
  const view = <PetitionView nextRoute="cbr_pm/details/7" id="5" code="wallet_sell" />;
  const { root, names } = await startPages({ view }, ['view'], texts);
  await touch(page.getByText(details));
  await settled();
  expect(names()).toEqual(['view']);
  expect(root.textContent).toBe(`Перевод выполнен${details}${shown}Готово`);
});

// The card that tells how something has ended, over whatever page is in front.
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { State } from '~/toolkit/state';
import { mount } from '~standin/driver/mount';
import { OutcomeCard } from './outcome_card';

class Page extends State {
  private isRead = false;
  build() {
    const close = () => {
      this.isRead = true;
      this.redraw();
    };
    return (
      <>
        <button type="button">Далее</button>
        {!this.isRead && <OutcomeCard title="Перевод выполнен" text="" isOpen={false} onClose={close} />}
      </>
    );
  }
}

test('who closes the card with the keyboard goes on where they were', async () => {
  mount(<Page />);
  await userEvent.tab();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Закрыть' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Закрыть' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Далее' })).toHaveFocus();
});

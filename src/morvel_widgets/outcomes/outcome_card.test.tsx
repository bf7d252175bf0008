// The card that shows the result of an operation over the current page.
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
        {!this.isRead && <OutcomeCard title="Перевод выполнен" text="" isPending={false} onClose={close} />}
      </>
    );
  }
}

test('closing the card with the keyboard returns the focus to where it was', async () => {
  mount(<Page />);
  await userEvent.tab();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Закрыть' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Закрыть' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Далее' })).toHaveFocus();
});

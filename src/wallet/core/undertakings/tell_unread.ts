// Tells a customer who is back how everything has ended that they had set going, and haven't read of.
import { NobodyKnows } from '~/morvel_core/api_client/is_refusal';
import { News } from '~/morvel_widgets/outcomes/news';
import { remembered, written } from '~/morvel_widgets/outcomes/undertakings';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { lookUp } from './look_ups';

export function tellUnread(): void {
  const open = [...News.open, ...News.told].map(({ undertaking }) => written(undertaking));
  for (const undertaking of remembered()) {
    if (open.includes(written(undertaking))) continue;
    const news = new News(undertaking);
    if (undertaking.outcome) {
      news.tell(undertaking.outcome);
      continue;
    }
    news.leave();
    lookUp(undertaking).subscribe({
      next: () => news.tell({ name: 'done' }),
      error: (failure) => {
        if (failure instanceof NobodyKnows) news.tell({ name: 'unknown' });
        else news.tell({ name: 'failed', reason: cbrMapErrors(failure)[0]?.message });
      },
      complete: () => news.end(),
    });
  }
}

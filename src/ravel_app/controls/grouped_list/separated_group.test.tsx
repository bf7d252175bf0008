import { expect, test } from 'vitest';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { mount } from '~standin/driver/mount';
import { SeparatedGroup } from './separated_group';

test('headers stand over groups, separators only between items of one group', () => {
  const items = ['A1', 'A2', 'B1'].map((text) => ({ text }));
  const list = {
    items,
    itemBuilder: ({ text }: { text: string }) => <p>{text}</p>,
    separator: <hr />,
  };
  const rows = (root: HTMLElement) => [...root.querySelectorAll('p, hr, h3')].map((row) => row.textContent || '-');
  expect(rows(mount(<SeparatedGroup {...list} />))).toEqual(['A1', '-', 'A2', '-', 'B1']);
  const grouped = {
    ...list,
    headerHash: ({ text }: { text: string }) => text.charAt(0),
    headerBuilder: ({ text }: { text: string }) => <h3>{text.charAt(0)}</h3>,
  };
  expect(rows(mount(<SeparatedGroup {...grouped} />))).toEqual(['A', 'A1', '-', 'A2', 'B', 'B1']);
});

test('a list asks for more once for each length, when its end comes near, until all is there', async () => {
  const asked: number[] = [];
  class Page extends State {
    items = Array.from({ length: 30 }, (_, index) => ({ index }));

    build() {
      return (
        <SeparatedGroup
          items={this.items}
          itemBuilder={({ index }) => <div style={{ height: '72px' }}>{index}</div>}
          moreLoad={this.showMore}
          allUploaded={this.items.length === 90}
          loader={<p>Загрузка</p>}
        />
      );
    }

    private readonly showMore = () => {
      asked.push(this.items.length);
      this.items = [
        ...this.items,
        ...this.items.slice(0, 30).map(({ index }) => ({ index: index + this.items.length })),
      ];
      this.redraw();
    };
  }
  const root = mount(
    <div style={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <ScrollArea>
        <Page />
      </ScrollArea>
    </div>,
  );
  const area = root.firstElementChild?.firstElementChild as HTMLElement;
  const shown = () => root.querySelectorAll('li > div').length;
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
  expect([shown(), asked]).toEqual([30, []]);
  area.scrollTop = 1000;
  await expect.poll(shown).toBe(60);
  area.scrollTop = area.scrollHeight;
  await expect.poll(shown).toBe(90);
  area.scrollTop = area.scrollHeight;
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
  expect([asked, root.querySelector('p')]).toEqual([[30, 60], null]);
});

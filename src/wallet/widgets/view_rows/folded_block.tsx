// A part of a document that opens and closes with a tap on its title.
import type { ComponentChildren } from 'preact';
import { CollapsedBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { State } from '~/toolkit/state';

type Props = {
  /** Without a title, a tap on `head` opens and closes the block. */
  title?: string;
  titleTheme?: CollapseExpansionTheme;
  /** Whether the block is open. Only needed if the page itself opens the block, for example to show an error. */
  control?: FormControl<boolean>;
  /** Shown even while the block is closed. */
  head?: ComponentChildren;
  children: ComponentChildren;
};

const defaultTitleTheme = { textSize: 18, fontWeight: 700 };

export class FoldedBlock extends State<Props> {
  private readonly control = this.props.control ?? new FormControl(false);

  build(): ComponentChildren {
    const { title, titleTheme = defaultTitleTheme, head, children } = this.props;
    const header = title ? (
      <>
        <CollapseTitle
          expanded={this.control}
          builder={(open) => headWithArrow(title, open, 17)}
          theme={{ padding: '0', ...titleTheme }}
        />
        {head}
      </>
    ) : (
      <CollapseTitle expanded={this.control} builder={(open) => headWithArrow(head, open)} theme={{ padding: '0' }} />
    );
    return (
      <CollapsedBlock control={this.control} header={header}>
        {children}
      </CollapsedBlock>
    );
  }
}

const headWithArrow = (head: ComponentChildren, open: boolean, size?: number) => (
  <>
    <div style={{ flex: 1 }}>{head}</div>
    <Icon name={open ? 'arrow_up' : 'arrow_down'} size={size} />
  </>
);

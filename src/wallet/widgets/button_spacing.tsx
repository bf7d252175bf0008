// Sets the space between the buttons in a part of a page.
import type { ComponentChildren } from 'preact';
import { UiButtonsTheme } from '~/ravel_app/controls/ui_button/ui_buttons_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { WalletPetitionTheme } from './wallet_petition_theme';

type Props = {
  /** In pixels. Defaults to the spacing of `UiButtonsTheme`. */
  spacing: number | undefined;
  children: ComponentChildren;
};

export function ButtonSpacing({ spacing, children }: Props) {
  const themes = spacing === undefined ? [] : [UiButtonsTheme.with({ spacing })];
  return <CascadeTheme themes={themes}>{children}</CascadeTheme>;
}

/** Separates the buttons by the `buttonsSpacing` of `WalletPetitionTheme`. */
export class PetitionButtonSpacing extends State<{ children: ComponentChildren }> {
  build(): ComponentChildren {
    const { buttonsSpacing } = CascadeTheme.of(this, WalletPetitionTheme);
    return <ButtonSpacing spacing={buttonsSpacing}>{this.props.children}</ButtonSpacing>;
  }
}

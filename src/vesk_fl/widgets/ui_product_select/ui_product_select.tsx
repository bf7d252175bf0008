// The bank's own product selector. It shows the selected product as a row, and a tap opens a sheet with all products.
import type { ComponentChildren } from 'preact';
import type { ProductSelectProps } from '~/morvel_controls/ui_product_select/ui_product_select';
import type { Product } from '~/morvel_core/product/product';
import { dialogRoute } from '~/morvel_widgets/layout/dialog_route';
import { LayoutBottomSheet } from '~/morvel_widgets/layout/layout_bottom_sheet';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { ProductList } from './product_list';
import { RowItem } from './row_item';
import css from './ui_product_select.module.css';
import { VeskFlUiProductSelectTheme } from './ui_product_select_theme';

export class VeskFlUiProductSelect extends L10n(FormElement(State<ProductSelectProps>)) {
  private sheet: Route<Product> | undefined;

  private get theme() {
    const isReadOnly = this.props.enabled === false;
    const states = [isReadOnly && 'readOnly', this.sheet && 'focused', this.hasError && 'error'];
    return CascadeTheme.of(this, VeskFlUiProductSelectTheme, ...states);
  }

  build(): ComponentChildren {
    const { theme } = this;
    const { control, enabled = true, placeholder = this.l10n(theme.placeholder) } = this.props;
    return (
      // The role "combobox" makes screen readers read out the selected product. For a plain button, they would only
      // read out the label.
      <button
        {...fieldAttributes(this, 'ui_select')}
        ref={this.nodeRef}
        class={css.field}
        style={VeskFlUiProductSelectTheme.style(theme)}
        type="button"
        role="combobox"
        aria-haspopup="dialog"
        aria-expanded={this.sheet !== undefined}
        disabled={!enabled}
        onClick={this.choose}
      >
        <RowItem product={control.value} placeholder={placeholder} theme={theme} />
        {enabled && <Icon class={css.arrow} name="arrow_down" size={theme.iconSize} />}
      </button>
    );
  }

  override dispose(): void {
    this.sheet?.close();
    super.dispose();
  }

  private readonly choose = async (): Promise<void> => {
    const { theme } = this;
    const label = this.l10n(theme.placeholder);
    const layout = (products: ComponentChildren) => (
      <LayoutBottomSheet
        variant="products_list"
        heightPercent={70}
        titleContainer={<span style={theme.titleStyle}>{label}</span>}
        theme={{ withCloseButton: false, titlePadding: '0 24px' }}
      >
        {products}
      </LayoutBottomSheet>
    );
    const { items, control } = this.props;
    const list = { items, control, theme, placeholder: label };
    this.sheet = dialogRoute<Product>(this, (close) => <ProductList {...list} onChoose={close} />, {
      kind: 'modal',
      layout,
      dismissible: true,
      label: (this.node as HTMLButtonElement | null)?.labels[0]?.textContent || label,
    });
    const chosen = navigatorOf(this).push(this.sheet);
    this.redraw();
    const product = await chosen;
    this.sheet = undefined;
    this.redraw();
    if (product) control.setValue(product);
  };
}

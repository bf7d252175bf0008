// The bank's look of the product selector: the chosen product as a row; a tap opens the others in a sheet.
import type { ComponentChildren } from 'preact';
import type { ProductSelectProps } from '~/morvel_controls/ui_product_select/ui_product_select';
import type { Product } from '~/morvel_core/product/product';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import { bottomSheet } from '~/ravel_app/controls/ui_popup/bottom_sheet';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { RowItem } from './row_item';
import css from './ui_product_select.module.css';

export class VeskFlUiProductSelect extends L10n(FormController(FormElement(State<ProductSelectProps>))) {
  readonly controller = this.props.control;
  private sheet: Route<Product> | undefined;

  build(): ComponentChildren {
    const { enabled = true, placeholder = this.l10n('selector.choose') } = this.props;
    return (
      // A combo box, since a plain button with a label wouldn't have its product read out.
      <button
        {...fieldAttributes(this, 'ui_select')}
        ref={this.nodeRef}
        class={css.field}
        type="button"
        role="combobox"
        aria-haspopup="dialog"
        aria-expanded={this.sheet !== undefined}
        disabled={!enabled}
        onClick={this.choose}
      >
        <RowItem product={this.controller.value} placeholder={placeholder} />
        {enabled && <Icon class={css.arrow} name="arrow_down" />}
      </button>
    );
  }

  override dispose(): void {
    this.sheet?.close();
    super.dispose();
  }

  private readonly choose = async (): Promise<void> => {
    const title = this.l10n('selector.choose');
    this.sheet = bottomSheet(title, (close) => this.products(title, close));
    const chosen = navigatorOf(this).push(this.sheet);
    this.redraw();
    const product = await chosen;
    this.sheet = undefined;
    this.redraw();
    if (product) this.controller.setValue(product);
  };

  private products(title: string, choose: (product: Product) => void): ComponentChildren {
    const products = this.props.items.value ?? [];
    return (
      <>
        <h2 class={css.title}>{title}</h2>
        {products.length === 0 && <p>{this.l10n('noAccounts')}</p>}
        {products.map((product) => (
          <button
            key={product}
            class={css.row}
            type="button"
            aria-current={product === this.controller.value}
            onClick={() => choose(product)}
          >
            <RowItem product={product} placeholder={title} />
          </button>
        ))}
      </>
    );
  }
}

// An empty view, for pages that show nothing until their data is loaded.
import type { ComponentChildren } from 'preact';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';

export class LoadDataView extends BLocBuilder {
  build(): ComponentChildren {
    return null;
  }
}

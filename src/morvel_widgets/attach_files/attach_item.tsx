// One file of a document, with its type, name and size, or the progress of its upload.
import type { ComponentChildren } from 'preact';
import type { AttachmentInfo } from '~/morvel_core/petitions/petition_info';
import { replaceable } from '~/ravel_app/app/replaceable';
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import css from './attach_files.module.css';
import { AttachTheme } from './attach_theme';
import { extensionOf, sizeText } from './file_text';
import { FileUpload } from './file_upload';
import { PieProgressIndicator } from './pie_progress_indicator';

type Props = { file: AttachmentInfo; onOpen(): void; onRemove?: (() => void) | undefined };
type Look = CompleteOf<typeof AttachTheme>;

export class DefaultAttachItem extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { file, onOpen, onRemove } = this.props;
    const theme = CascadeTheme.of(this, AttachTheme);
    const isFailed = file instanceof FileUpload && file.status === 'failed';
    return (
      <li class={`${css.item} ${hasType(theme) ? '' : css.plain}`}>
        <button class={css.file} type="button" onClick={onOpen}>
          {theme.row === 'kind' && !isFailed && <span class={css.kind}>{this.kind()}</span>}
          {isFailed ? failed(theme) : picture(file, theme)}
          <span class={css.text}>
            <span class={css.name}>{file.name}</span>
            {isFailed ? <span class={css.message}>{file.message}</span> : size(file, theme)}
          </span>
        </button>
        {onRemove && (
          <button class={css.remove} type="button" aria-label={`Удалить ${file.name}`} onClick={onRemove}>
            <Icon name={theme.fileIconClose} />
          </button>
        )}
      </li>
    );
  }

  /** Returns what the file contains, for example a contract or an invoice. */
  private kind(): string {
    return this.l10nOptional(`currencyPetitions.attachmentTypes.${this.props.file.kind}`) ?? 'Вложение';
  }
}

export const AttachItem = replaceable('AttachItem', DefaultAttachItem);

/** How much of the file is uploaded, from 0 to 1. */
const uploadedShare = (file: AttachmentInfo) => (file instanceof FileUpload ? file.percent / 100 : 1);

const hasType = ({ row }: Look) => row === 'size' || row === 'kind';

function size(file: AttachmentInfo, theme: Look): ComponentChildren {
  return hasType(theme) && <span class={css.size}>{sizeText(file.size, file.size * uploadedShare(file))}</span>;
}

function failed({ fileIconClose }: Look): ComponentChildren {
  return (
    <span class={css.failed} role="img" aria-label="Не загружен">
      <Icon name={fileIconClose} size={18} />
    </span>
  );
}

function picture(file: AttachmentInfo, { row, fileIcon, fileIndicatorColor }: Look): ComponentChildren {
  if (row === 'info') return <Icon name={fileIcon} />;
  if (row === 'edit') return <PieProgressIndicator value={uploadedShare(file)} color={fileIndicatorColor} />;
  if (file instanceof FileUpload && file.status !== 'done') return <SpinnerIcon class={css.busy} />;
  const type = extensionOf(file.name).slice(0, 4);
  return (
    <span class={`${css.type} ${type.length === 4 ? css.narrow : ''}`} aria-hidden="true">
      {type}
    </span>
  );
}

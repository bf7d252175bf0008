// One file of a document: its type, name and size, or how its upload goes.
import type { ComponentChildren } from 'preact';
import type { AttachmentInfo } from '~/morvel_core/petitions/petition_info';
import { Ring } from '~/ravel_app/controls/spinner/ring';
import { Icon } from '~/ravel_app/icons/icon';
import css from './attach_files.module.css';
import { extensionOf, sizeText } from './file_text';
import { FileUpload } from './file_upload';

type Props = { file: AttachmentInfo; onOpen(): void; onRemove?: (() => void) | undefined };

export function AttachItem({ file, onOpen, onRemove }: Props) {
  const { name, size } = file;
  const { status, percent, message } = file instanceof FileUpload ? file : { status: 'done', percent: 100 };
  return (
    <li class={css.item}>
      <button class={css.file} type="button" onClick={onOpen}>
        {picture(name, status)}
        <span class={css.text}>
          <span class={css.name}>{name}</span>
          {status === 'failed' ? (
            <span class={css.message}>{message}</span>
          ) : (
            <span class={css.size}>{sizeText(size, (size * percent) / 100)}</span>
          )}
        </span>
      </button>
      {onRemove && (
        <button class={css.remove} type="button" aria-label={`Удалить ${name}`} onClick={onRemove}>
          <Icon name="close" />
        </button>
      )}
    </li>
  );
}

function picture(name: string, status: string): ComponentChildren {
  if (status === 'failed') {
    return (
      <span class={css.failed} role="img" aria-label="Не загружен">
        <Icon name="close" size={18} />
      </span>
    );
  }
  if (status !== 'done') return <Ring class={css.busy} />;
  const type = extensionOf(name).slice(0, 4);
  return (
    <span class={`${css.type} ${type.length === 4 ? css.narrow : ''}`} aria-hidden="true">
      {type}
    </span>
  );
}

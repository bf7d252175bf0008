// The files of a document: showing them and adding new ones.
import { AttachEdit } from '~/morvel_widgets/attach_files/attach_edit';
import { AttachFiles } from '~/morvel_widgets/attach_files/attach_files';
import { AttachTheme } from '~/morvel_widgets/attach_files/attach_theme';
import { FileUpload } from '~/morvel_widgets/attach_files/file_upload';
import { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { GalleryEntry } from './entry';

const known = (id: number, name: string, size: number) => {
  return { id, uuid: undefined, name, size, kind: undefined, contentType: undefined };
};
const files = new FormControl([
  known(1, 'Справка об операциях.pdf', 48_213),
  known(2, 'Выписка_40817810000001234567_за_период_с_01.01.2026_по_31.03.2026.xlsx', 2_500_000),
  known(3, 'scan.jpeg', 999),
  known(4, 'Договор', 0),
]);
const downloadUrl = '/cbr_pm/order_report/download?fileId={{fileId}}';

const upload = (state: Partial<FileUpload>) => {
  const file = new File([new Uint8Array(2_500_000)], 'Реестр.xml');
  const uploads = [Object.assign(new FileUpload(file), state)];
  return <AttachFiles attachments={new FormControl()} uploads={uploads} onRemove={() => {}} />;
};

export const attachments: GalleryEntry[] = [
  { title: 'Вложения', show: () => <AttachFiles attachments={files} downloadUrl={downloadUrl} /> },
  { title: 'Добавление вложений', show: () => <AttachEdit attachments={files} downloadUrl={downloadUrl} /> },
  {
    title: 'Другие строки: с видом документа, со скрепкой, с долей загруженного',
    show: () =>
      (['kind', 'info', 'edit'] as const).map((row) => (
        <CascadeTheme key={row} themes={[AttachTheme.with({ row })]}>
          <AttachFiles attachments={new FormControl(files.value?.slice(0, 2))} downloadUrl={downloadUrl} />
          {upload({ status: 'uploading', percent: 40 })}
        </CascadeTheme>
      )),
  },
  { title: 'Загружается', show: () => upload({ status: 'uploading', percent: 40 }) },
  { title: 'Не загружен', show: () => upload({ status: 'failed', message: 'Превышен размер файла' }) },
];

// Where the files of documents go to, and where they come from.
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';
import { type Context, nearest } from '~/toolkit/state';

/** In the download's path "{{fileId}}" stands for the file. */
export type AttachFilesConfig = { readonly sendPath: string; readonly downloadPath: string };

/** An application can provide this for files outside its documents' pages. */
export const AttachFilesConfig = serviceKey<AttachFilesConfig>('AttachFilesConfig');

export function attachFilesConfig(context: Context): AttachFilesConfig {
  const prefix = nearest(context, PetitionForm)?.moduleApiPrefix;
  if (prefix !== undefined) {
    return { sendPath: `${prefix}/attachment/upload`, downloadPath: `${prefix}/attachment/download?fileId={{fileId}}` };
  }
  const standard = {
    sendPath: '/json/files/upload',
    downloadPath: '/json/petitions/attachment?attachId={{fileId}}',
  };
  return Injector.find(AttachFilesConfig) ?? standard;
}

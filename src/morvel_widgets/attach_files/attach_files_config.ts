// The server's paths for the upload and download of a document's files.
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';
import { type Context, nearest } from '~/toolkit/state';

/** In `downloadPath`, "{{fileId}}" stands for the file's id. */
export type AttachFilesConfig = { readonly sendPath: string; readonly downloadPath: string };

/**
 * An application can provide this configuration to set the paths for lists of files outside of document pages. On a
 * document's page, the paths begin with the page's `moduleApiPrefix`.
 */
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

// A file that the customer has picked for a document.
import type { AttachmentInfo } from '~/morvel_core/petitions/petition_info';

/** It becomes one of the document's attachments when the server has it and has said under which `uuid`. */
export class FileUpload implements AttachmentInfo {
  status: 'waiting' | 'uploading' | 'done' | 'failed';
  /** How much of the file has passed. */
  percent = 0;
  uuid: string | undefined;
  readonly kind = undefined;
  readonly contentType = undefined;
  readonly name: string;
  readonly size: number;

  /** `message` says why the file can't be taken. */
  constructor(
    readonly file: File,
    public message?: string,
  ) {
    this.status = message ? 'failed' : 'waiting';
    this.name = file.name;
    this.size = file.size;
  }
}

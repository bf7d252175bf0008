// A file that the customer has picked for a document.
import type { AttachmentInfo } from '~/morvel_core/petitions/petition_info';

/** Becomes one of the document's attachments once the file is uploaded and the server has returned a `uuid`. */
export class FileUpload implements AttachmentInfo {
  status: 'waiting' | 'uploading' | 'done' | 'failed';
  /** The upload's progress, from 0 to 100. */
  percent = 0;
  uuid: string | undefined;
  readonly kind = undefined;
  readonly contentType = undefined;
  readonly name: string;
  readonly size: number;

  /** `message` says why the file isn't accepted. A file with such a message isn't uploaded. */
  constructor(
    readonly file: File,
    public message?: string,
  ) {
    this.status = message ? 'failed' : 'waiting';
    this.name = file.name;
    this.size = file.size;
  }
}

// A notification of the digital-currency platform.
import * as v from 'valibot';
import { flag, identifier, jsonRecord, moment, number, text } from '~/morvel_core/utils/json_record';

const NotificationActionDto = jsonRecord(v.object({ actionName: text, documentId: identifier, documentType: text }));
export type NotificationActionDto = v.InferOutput<typeof NotificationActionDto>;

/**
 * The schema of one notification. With `useUtcTime` its date is the exact moment, where the server tells it; else the
 * time as written, without its offset.
 */
export const notificationSchema = (useUtcTime: boolean) =>
  jsonRecord(
    v.object({
      id: number,
      date: moment,
      title: text,
      message: text,
      unread: flag,
      type: text,
      actions: v.optional(v.array(NotificationActionDto), []),
    }),
    ({ date, utcTime }) => ({ date: (useUtcTime && utcTime) || asWritten(date) }),
  );

const asWritten = (date: unknown) => (typeof date === 'string' ? date.replace(/\+\d\d:\d\d.*/, '') : date);

export type NotificationFullInfoDto = v.InferOutput<ReturnType<typeof notificationSchema>>;

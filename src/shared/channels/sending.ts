// Channels on which a copy of a document goes to the person's mail program.
import type { LeftOut, StagedValues } from '#shared/payload.ts';
import { request } from './channel.ts';

export type SendAnswer = { readonly ok: true } | { readonly ok: false; readonly error: string };

export const sendingChannels = {
  /** A finished file. `docId` names the Word document or workbook whose own bytes it holds. */
  sendFile: request<
    {
      readonly name: string;
      readonly via: 'mail' | 'share';
      readonly docId?: string;
      /** The document under which a large copy was uploaded. */
      readonly sourceDocId?: string;
      readonly bytes?: Uint8Array;
      readonly upload?: string;
      readonly leftOut?: LeftOut;
    },
    SendAnswer
  >('doc:send-file'),
  /** A presentation as its editor shows it. */
  sendPresentation: request<
    {
      readonly docId: string;
      readonly via: 'mail' | 'share';
      readonly operations: readonly unknown[];
      readonly staged?: StagedValues;
    },
    SendAnswer
  >('doc:send-presentation'),
};

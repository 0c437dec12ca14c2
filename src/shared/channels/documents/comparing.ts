// Channels on which two Word documents become one, whose tracked changes tell the two apart.
import type { CompareOptions } from '#docx/compare/plan-changes.ts';
import { event, message, request } from '#shared/channels/channel.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';

export interface ComparedFile {
  readonly name: string;
  readonly path: string;
  readonly bytes: Uint8Array;
}

/** An open document, or what a chosen file holds. */
export type ComparedContent = DocumentCopy | Pick<ComparedFile, 'bytes'>;

export interface ComparisonOrder {
  /** The page's own name for it. */
  readonly id: string;
  readonly original: ComparedContent;
  readonly revised: ComparedContent;
  /** What the new document is called. */
  readonly name: string;
  /** The original's file, beside which the new document belongs; nothing while it has none. */
  readonly beside?: string | undefined;
  /** Under whose name the changes come, as far as they bear none of their own. */
  readonly author: string;
  /** Both may hold changes of several people, which stay theirs. */
  readonly combines: boolean;
  readonly options: CompareOptions;
}

export const comparingChannels = {
  /** Lets the person choose a Word document, and asks for its password where it has one; null when nothing was chosen. */
  chooseCompared: request<void, ComparedFile | null>('compare:choose'),
  /** Opens the new document, unless both say the same or the person stopped it. */
  compareDocuments: request<ComparisonOrder, 'opened' | 'same' | 'stopped'>('compare:run'),
  comparisonProgress: event<{ readonly id: string; readonly share: number }>('compare:progress'),
  stopComparison: message<{ readonly id: string }>('compare:stop'),
};

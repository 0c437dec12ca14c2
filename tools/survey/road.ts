// What each kind of document must offer to be taken through the survey.
import { unzipSync } from 'fflate';
import type { SurveyRow } from './row.ts';

/** A document on its way: each call does what the window does at that point. */
export interface Journey {
  /** Draws all slides, lays out all pages or sheets; answers how many there are. */
  show(): Promise<number>;
  /** The bytes of a save with nothing edited. */
  save(): Promise<Uint8Array>;
  /** Makes one small edit and saves: a word that the survey then looks for; nothing where there is no place for it. */
  edit?(word: string): Promise<Uint8Array | undefined>;
  /** Whether the reopened document shows the word where it was put. */
  holds?(word: string): Promise<boolean>;
  /** Further figures of this kind. */
  measure?(): Promise<SurveyRow['measures']>;
}

/** Opens a document as the application does; throws `UserFacingError` to refuse it in words. */
export type Road = (bytes: Uint8Array, file: string) => Promise<Journey>;

/** The names of entries that differ between two packages, or stand in one only. */
export function changedEntries(before: Uint8Array, after: Uint8Array): string[] {
  if (Buffer.compare(before, after) === 0) return [];
  const [old, now] = [unzipSync(before), unzipSync(after)];
  const names = new Set([...Object.keys(old), ...Object.keys(now)]);
  return [...names].filter(name => !old[name] || !now[name] || Buffer.compare(old[name], now[name]) !== 0);
}

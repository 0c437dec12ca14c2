// How the person writes numbers, dates and formulas in workbooks.
import { event, request } from './channel.ts';

export interface Writing {
  /** The region as a BCP 47 tag; without one, that of the system. */
  readonly region?: string;
  /** The language of function names; English without one. */
  readonly formulaLanguage?: string;
}

export const writingChannels = {
  writing: request<void, Writing>('writing:get'),
  setWriting: request<Writing, void>('writing:set'),
  writingChanged: event<Writing>('writing:changed'),
};

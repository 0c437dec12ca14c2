// How the person writes numbers, dates, formulas and lengths.
import { event, request } from './channel.ts';

export interface Writing {
  /** The region as a BCP 47 tag; without one, that of the system. */
  readonly region?: string;
  /** The language of the interface from the next start on; without one, that of the system. */
  readonly uiLocale?: string;
  /** The language of function names; without one, that of the interface. */
  readonly formulaLanguage?: string;
  /** In which lengths are shown and typed; without one, that of the region. */
  readonly lengthUnit?: 'cm' | 'in';
  /** Misspelt words have a line; false takes it away. */
  readonly marksMistakes?: boolean;
}

export const writingChannels = {
  writing: request<void, Writing>('writing:get'),
  setWriting: request<Writing, void>('writing:set'),
  writingChanged: event<Writing>('writing:changed'),
};

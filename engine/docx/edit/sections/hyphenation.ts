// How a document divides its words at the ends of lines.
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

export interface HyphenationOptions {
  readonly automatic?: boolean;
  /** Words in capitals are divided too. */
  readonly capitals?: boolean;
  /** Room at a line's end, in points, that is left as it is. */
  readonly zone?: number;
  /** How many lines in a row may end in a hyphen; 0 for any number. */
  readonly limit?: number;
}

/** Sets what is given, and leaves the rest. */
export const setHyphenation =
  ({ automatic, capitals, zone, limit }: HyphenationOptions): WordCommand =>
  edit => {
    const settings = writeMainPart(edit, 'settings');
    if (automatic !== undefined) setSetting(settings, 'autoHyphenation', automatic ? {} : undefined);
    if (capitals !== undefined) setSetting(settings, 'doNotHyphenateCaps', capitals ? undefined : {});
    if (zone !== undefined) setSetting(settings, 'hyphenationZone', { val: Math.round(zone * 20) });
    if (limit !== undefined)
      setSetting(settings, 'consecutiveHyphenLimit', limit > 0 ? { val: limit } : undefined);
    return undefined;
  };

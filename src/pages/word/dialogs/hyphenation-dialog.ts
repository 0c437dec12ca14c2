// Asks how words are divided at the ends of lines.
import type { HyphenationOptions } from '#docx/edit/sections/hyphenation.ts';
import { USUAL_HYPHENATION_ZONE } from '#docx/layout/text/paragraph-lines.ts';
import { type FormField, type FormValues, lengthField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Fills a form with the hyphenation settings of the document and applies those that were changed
 * as one `set_hyphenation` edit. Settings that the document leaves out show their defaults:
 * automatic hyphenation off, words in capitals divided, the usual zone, and no limit.
 */
export function openHyphenation(view: WordEditor): void {
  const { autoHyphenation, hyphenateCaps, hyphenationZone, consecutiveHyphenLimit } =
    view.session.document.model;
  const fields: readonly FormField[] = [
    {
      id: 'automatic',
      label: tr('Automatically hyphenate document'),
      kind: 'switch',
      value: autoHyphenation === true,
    },
    {
      id: 'capitals',
      label: tr('Hyphenate words in capitals'),
      kind: 'switch',
      value: hyphenateCaps !== false,
    },
    lengthField('zone', tr('Hyphenation zone'), hyphenationZone ?? USUAL_HYPHENATION_ZONE),
    {
      id: 'limit',
      label: tr('Hyphens in a row (0: any)'),
      kind: 'number',
      value: consecutiveHyphenLimit ?? 0,
      most: 32767,
    },
  ];
  openForm(view, tr('Hyphenation'), [{ fields }], changed => {
    if (Object.keys(changed).length > 0) view.apply({ op: 'set_hyphenation', ...optionsOf(changed) });
  });
}

/**
 * A setting that wasn't changed gets no key, so the edit can tell it from one that was set to
 * false or 0. That is why each test asks for undefined and not for truth: a limit of 0 has to get
 * through, as it lifts the limit. A typed 2.6 becomes 3.
 */
const optionsOf = ({ automatic, capitals, zone, limit }: FormValues): HyphenationOptions => ({
  ...(automatic !== undefined && { automatic: automatic === true }),
  ...(capitals !== undefined && { capitals: capitals === true }),
  ...(zone !== undefined && { zone: Number(zone) }),
  ...(limit !== undefined && { limit: Math.round(Number(limit)) }),
});

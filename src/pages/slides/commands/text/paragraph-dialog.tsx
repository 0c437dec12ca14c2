// Asks for the indents and distances of the selected paragraphs.
import { Field, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { ParagraphChange } from '#pages/slides/typing/edit-lines.ts';
import { changeParagraphs, textLookOf } from '#pages/slides/typing/text-format.ts';
import { type Bounds, isWithin, textBounds } from '#pptx/edit/checks/text/text-bounds.ts';
import { tr } from '#types/tr.ts';

/**
 * Opens a form filled from the paragraph that `textLookOf` finds, and does nothing when there is
 * none. `shownOf` turns the paragraph into texts, the dialog's state holds what is typed over
 * them, and `changeOf` compares the two on every render. Its result decides whether the dialog is
 * valid, and agreeing passes that same result to `changeParagraphs`.
 */
export function openParagraphDialog(view: SlideRooms): void {
  const paragraph = textLookOf(view)?.paragraph;
  if (paragraph) view.openDialog(() => <ParagraphDialog view={view} before={paragraph} />);
}

type Texts = Readonly<Record<'left' | 'first' | 'before' | 'after' | 'spacing', string>>;

/**
 * Rounds to a tenth of a point, and a missing distance reads as "0 pt".
 */
const points = (value = 0) => `${Math.round(value * 10) / 10} pt`;
/**
 * A bare number counts as points, so "12" is read as "12 pt", while a text with a letter or an
 * inch mark goes to `readLength` as it is.
 */
const readPoints = (text: string) => readLength(/[a-z"]/i.test(text) ? text : `${text} pt`);

const shownOf = (line: SlideTextLine): Texts => ({
  left: lengthText(line.marginLeftPt ?? 0),
  first: lengthText(line.indentPt ?? 0),
  before: points(line.spaceBeforePt),
  after: points(line.spaceAfterPt),
  spacing:
    line.lineSpacingPt === undefined
      ? String((line.lineSpacingPct ?? 100) / 100)
      : points(line.lineSpacingPt),
});

/** Only what was written anew, or nothing when some of it can't be read. */
function changeOf(now: Texts, before: Texts, isExact: boolean): ReturnType<ParagraphChange> | undefined {
  // Lines are typed as a factor but kept in percent: "1,5" becomes 1.5 and then 150.
  const spacing = isExact ? readPoints(now.spacing) : Number(now.spacing.replace(',', '.')) * 100;
  // Gives null for an untouched field and undefined for one that can't be read or is out of
  // bounds. Comparing texts instead of numbers keeps rounding out of the document: 12.34 is shown
  // as "12.3 pt" and stays 12.34 unless the field is edited.
  const asked = (key: keyof Texts, read: (text: string) => number | undefined, bounds: Bounds) => {
    if (now[key] === before[key]) return null;
    const value = read(now[key]);
    return value !== undefined && isWithin(value, bounds) ? value : undefined;
  };
  const read = {
    marginLeftPt: asked('left', readLength, textBounds.marginPt),
    indentPt: asked('first', readLength, textBounds.indentPt),
    spaceBeforePt: asked('before', readPoints, textBounds.spacingPt),
    spaceAfterPt: asked('after', readPoints, textBounds.spacingPt),
  };
  // The spacing is checked even when untouched. An unreadable one turns into NaN here, which fails
  // the comparison with 0 before `isWithin` is asked.
  const isSet = Number(spacing) > 0 && isWithin(spacing!, textBounds[isExact ? 'spacingPt' : 'spacingPct']);
  if (!isSet || Object.values(read).includes(undefined)) return undefined;
  const changed = Object.entries(read).filter(([, value]) => value !== null);
  const isSpaced = now.spacing !== before.spacing;
  // Both keys are named, one of them as undefined, so the change speaks about both kinds of
  // spacing and not just the chosen one.
  const lines = isExact
    ? { lineSpacingPt: spacing, lineSpacingPct: undefined }
    : { lineSpacingPct: spacing, lineSpacingPt: undefined };
  return { ...Object.fromEntries(changed), ...(isSpaced && lines) } as ReturnType<ParagraphChange>;
}

function ParagraphDialog({ view, before }: { readonly view: SlideRooms; readonly before: SlideTextLine }) {
  const shown = shownOf(before);
  const [texts, setTexts] = useState(shown);
  const [isExact, setExact] = useState(before.lineSpacingPt !== undefined);
  const change = changeOf(texts, shown, isExact);
  const field = (key: keyof Texts, label: string, isFirst = false) => (
    <Field label={label}>
      <Input
        autoFocus={isFirst}
        value={texts[key]}
        onChange={(_, { value }) => setTexts({ ...texts, [key]: value })}
      />
    </Field>
  );
  return (
    <AskedDialog
      view={view}
      title={tr('Paragraph')}
      width={380}
      valid={change !== undefined}
      agree={() => changeParagraphs(view, tr('Paragraph'), () => change!)}
    >
      {field('left', tr('Indent Before Text'), true)}
      {field('first', tr('First Line'))}
      {field('before', tr('Space Before'))}
      {field('after', tr('Space After'))}
      <Field label={tr('Line Spacing')}>
        <Select
          value={isExact ? 'exact' : 'lines'}
          onChange={(_, { value }) => {
            setExact(value === 'exact');
            // A number of lines means nothing as a distance, so switching puts in a new start
            // value: 1.2 times the font size, which is "21.6 pt" for 18, or a single line.
            setTexts({ ...texts, spacing: value === 'exact' ? points((before.fontSize ?? 18) * 1.2) : '1' });
          }}
        >
          <option value="lines">{tr('Lines')}</option>
          <option value="exact">{tr('Exactly')}</option>
        </Select>
      </Field>
      {field('spacing', isExact ? tr('Distance of the Lines') : tr('Number of Lines'))}
    </AskedDialog>
  );
}

// Asks what a cross-reference leads to, and what it says of it. The list grows shorter as somebody types.
import { Checkbox, Field, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import type { ReferenceShows, ReferenceTarget } from '#docx/edit/references/captions/cross-reference.ts';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { tr } from '#types/tr.ts';

/**
 * Lets somebody pick a target and what the reference shows of it, then hands both over together
 * with whether it is a link. The kind picked decides which targets are listed and what can be
 * shown, and the search narrows that list further. What is finally used is worked out again on
 * each render from the raw picks, so a pick that no longer fits gives way without being erased.
 * The last kind and showing agreed to are kept outside the component, and the next dialog starts
 * from them.
 */
export interface AskedReference {
  readonly target: ReferenceTarget;
  readonly shows: ReferenceShows;
  readonly isLinked: boolean;
}

/**
 * Pairs of value and label. The order counts, for the first pair is what a kind falls back to when
 * it doesn't offer what is wanted.
 */
type Offered = readonly (readonly [ReferenceShows, string])[];

const place: Offered = [
  ['page', tr('Page number')],
  ['position', tr('Above/below')],
];
const numbers: Offered = [
  ['number', tr('Paragraph number')],
  ['numberAlone', tr('Paragraph number (no context)')],
  ['numberFull', tr('Paragraph number (full context)')],
];

/**
 * Each list starts with the usual showing of its kind: the text for headings, the number for
 * footnotes and endnotes, which offer no text at all.
 */
const shown: Readonly<Record<ReferenceTarget['kind'], Offered>> = {
  numbered: [...numbers, ['text', tr('Paragraph text')], ...place],
  heading: [['text', tr('Heading text')], ...numbers, ...place],
  bookmark: [['text', tr('Bookmark text')], ...numbers, ...place],
  footnote: [['number', tr('Footnote number')], ...place],
  endnote: [['number', tr('Endnote number')], ...place],
  caption: [
    ['text', tr('Entire caption')],
    ['labelAndNumber', tr('Only label and number')],
    ['number', tr('Only number')],
    ['captionText', tr('Only caption text')],
    ...place,
  ],
};

/**
 * These are offered even when the document has none of them; the kinds of captions are added from
 * the targets at hand.
 */
const usualKinds: readonly (readonly [string, string])[] = [
  ['numbered', tr('Numbered item')],
  ['heading', tr('Heading')],
  ['bookmark', tr('Bookmark')],
  ['footnote', tr('Footnote')],
  ['endnote', tr('Endnote')],
];

/** Numbers of figures hold hyphens and blanks that don't break, which nobody types. */
const typedSigns = (text: string) =>
  text
    .toLowerCase()
    .replace(/[\u2010-\u2013]/g, '-')
    .replaceAll('\u00A0', ' ');

/** What somebody took last: a text refers to many things in the same way. */
let last: { readonly kind: string; readonly shows: ReferenceShows } | undefined;

/** Captions are offered by their label. */
const groupOf = ({ kind, label }: ReferenceTarget) => (kind === 'caption' ? `caption ${label}` : kind);

/** Most refer to headings, then to figures and tables; else to whatever there is. */
const firstKind = (targets: readonly ReferenceTarget[]): string => {
  // `find` takes the first match in the order of the targets, so of several captions the first one
  // decides which label the dialog opens with.
  const usual =
    targets.find(({ kind }) => kind === 'heading') ??
    targets.find(({ kind }) => kind === 'caption') ??
    targets[0];
  // With no targets there is still a kind to show; the list is then empty and the dialog can't be
  // agreed to.
  return usual ? groupOf(usual) : 'heading';
};

export function CrossReferenceDialog({
  view,
  targets,
  take,
}: {
  readonly view: AskingView;
  readonly targets: readonly ReferenceTarget[];
  readonly take: (asked: AskedReference) => void;
}) {
  // Targets without a label add nothing, and the set keeps each label once, in the order in which
  // they first appear.
  const labels = [...new Set(targets.flatMap(({ label }) => label ?? []))];
  const kinds = [...usualKinds, ...labels.map(label => [`caption ${label}`, label] as const)];
  // `last` outlives the dialog, so it may name a kind that these targets lack, such as the caption
  // label of another document. It is used only if at least one target belongs to it.
  const known = targets.some(each => groupOf(each) === last?.kind) ? last : undefined;
  // The function runs for the first render only; later renders keep what was picked.
  const [kind, setKind] = useState(() => known?.kind ?? firstKind(targets));
  const [sought, setSought] = useState('');
  const [chosen, setChosen] = useState<ReferenceTarget>();
  const [wanted, setWanted] = useState<ReferenceShows>(known?.shows ?? 'text');
  const [isLinked, setLinked] = useState(true);
  // Captions of every label share one list: `caption Figure` is cut at its first blank to
  // `caption`. Blanks within the label do no harm, since only the first piece is used.
  const offered = shown[kind.split(' ')[0] as ReferenceTarget['kind']];
  // `wanted` itself stays as it was. Somebody who wants only the caption text and moves to
  // headings gets the heading text, and gets the caption text again on moving back.
  const shows = offered.some(([value]) => value === wanted) ? wanted : offered[0]![0];
  // Both sides go through `typedSigns`, so a typed hyphen or blank finds the unbreaking ones. An
  // empty search is part of every text and lists the whole kind.
  const listed = targets.filter(
    each => groupOf(each) === kind && typedSigns(each.shown).includes(typedSigns(sought.trim())),
  );
  // A target that the kind or the search hides gives way to the first one listed, and returns once
  // it is listed again. Nothing listed leaves undefined, which makes the dialog invalid.
  const target = chosen && listed.includes(chosen) ? chosen : listed[0];
  return (
    <AskedDialog
      view={view}
      title={tr('Cross-reference')}
      valid={target !== undefined}
      agree={() => {
        if (!target) return;
        // Keeps the showing that was really used, not `wanted`, which this kind may not offer.
        last = { kind, shows };
        take({ target, shows, isLinked });
      }}
    >
      <Field label={tr('Reference type')}>
        <Select value={kind} onChange={(_, { value }) => setKind(value)}>
          {kinds.map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Insert reference to')}>
        <Select value={shows} onChange={(_, { value }) => setWanted(value as ReferenceShows)}>
          {offered.map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <Input
        autoFocus
        aria-label={tr('Search')}
        placeholder={tr('Search')}
        value={sought}
        onChange={(_, { value }) => setSought(value)}
      />
      <select
        className="place-list"
        size={10}
        aria-label={tr('For which')}
        value={target ? String(targets.indexOf(target)) : ''}
        onChange={event => setChosen(targets[Number(event.target.value)])}
      >
        {listed.map(each => (
          <option key={targets.indexOf(each)} value={targets.indexOf(each)}>
            {each.shown.replaceAll('  ', '\u2003')}
          </option>
        ))}
      </select>
      <Checkbox
        label={tr('Insert as hyperlink')}
        checked={isLinked}
        onChange={(_, { checked }) => setLinked(checked === true)}
      />
    </AskedDialog>
  );
}

// The dialogs of the Word editor: paragraph, margins, and the name of a new style.
import { createElement } from 'react';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import {
  type Alignment,
  alignment,
  exactLines,
  indents,
  lineSpacing,
  type ParagraphChange,
  paragraphSwitch,
  spacing,
} from '#docx/edit/format/paragraph-changes.ts';
import { setUpPages } from '#docx/edit/sections/page-setup.ts';
import { createStyle } from '#docx/edit/styles/edit-style.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { FormDialog, type FormField, type FormGroup, type FormValues } from './form-dialog.tsx';
import { inPoints, inUnits, lengthUnit } from './units.ts';

/** Asks for values; `take` gets those that the person changed. */
export function openForm(
  view: WordView,
  title: string,
  groups: readonly FormGroup[],
  take: (changed: FormValues) => void,
): void {
  view.openDialog(() => createElement(FormDialog, { view, title, groups, take }));
}

const length = (id: string, label: string, points: number, least = 0): FormField => ({
  id,
  label,
  kind: 'number',
  value: inUnits(points),
  unit: lengthUnit,
  least,
  most: 60,
});

const points = (id: string, label: string, value: number): FormField => ({
  id,
  label,
  kind: 'number',
  value,
  unit: 'pt',
  most: 1584,
});

const firstLines = [
  { value: 'none', label: tr('None') },
  { value: 'first', label: tr('First line') },
  { value: 'hanging', label: tr('Hanging') },
];
const lineRules = [
  { value: 'auto', label: tr('Lines') },
  { value: 'atLeast', label: tr('At least (pt)') },
  { value: 'exact', label: tr('Exactly (pt)') },
];
const alignments: readonly { readonly value: Alignment; readonly label: string }[] = [
  { value: 'left', label: tr('Left') },
  { value: 'center', label: tr('Centered') },
  { value: 'right', label: tr('Right') },
  { value: 'both', label: tr('Justified') },
];

export function openParagraphDialog(view: WordView, style: ParagraphStyle, align: Alignment): void {
  const { firstLine, lineRule } = style;
  const special = firstLine === 0 ? 'none' : firstLine > 0 ? 'first' : 'hanging';
  const line = lineRule === 'auto' ? style.line / 240 : style.line / 20;
  const groups: readonly FormGroup[] = [
    {
      label: tr('General'),
      fields: [{ id: 'align', label: tr('Alignment'), kind: 'choice', value: align, choices: alignments }],
    },
    {
      label: tr('Indentation'),
      fields: [
        length('left', tr('Left'), style.left, -60),
        length('right', tr('Right'), style.right, -60),
        { id: 'special', label: tr('Special'), kind: 'choice', value: special, choices: firstLines },
        length('by', tr('By'), Math.abs(firstLine)),
      ],
    },
    {
      label: tr('Spacing'),
      fields: [
        points('before', tr('Before'), style.before),
        points('after', tr('After'), style.after),
        { id: 'lineRule', label: tr('Line spacing'), kind: 'choice', value: lineRule, choices: lineRules },
        { id: 'line', label: tr('At'), kind: 'number', value: line, least: 0.1, most: 1584 },
      ],
    },
    {
      label: tr('Line and Page Breaks'),
      fields: [
        { id: 'keepNext', label: tr('Keep with next'), kind: 'switch', value: style.keepNext === true },
        {
          id: 'keepLines',
          label: tr('Keep lines together'),
          kind: 'switch',
          value: style.keepLines === true,
        },
        {
          id: 'pageBreakBefore',
          label: tr('Page break before'),
          kind: 'switch',
          value: style.pageBreakBefore === true,
        },
        {
          id: 'widowControl',
          label: tr('Widow and orphan control'),
          kind: 'switch',
          value: style.widowControl !== false,
        },
      ],
    },
  ];
  openForm(view, tr('Paragraph'), groups, changed => {
    const changes = paragraphChanges({ special, by: inUnits(Math.abs(firstLine)), lineRule, line }, changed);
    if (changes.length > 0) view.edit(tr('Paragraph'), formatParagraphs(...changes));
  });
}

/** `before` fills in for what belongs to a changed value and stayed. */
function paragraphChanges(before: FormValues, changed: FormValues): readonly ParagraphChange[] {
  const now = { ...before, ...changed };
  const has = (...ids: readonly string[]) => ids.some(id => id in changed);
  const changes: ParagraphChange[] = [];
  if (has('align')) changes.push(alignment(changed.align as Alignment));
  for (const side of ['left', 'right'])
    if (has(side)) changes.push(indents({ [side]: inPoints(changed[side] as number) }));
  if (has('special', 'by')) {
    const by = inPoints(now.by as number);
    const firstLine = now.special === 'none' ? 0 : now.special === 'first' ? by : -by;
    changes.push(indents({ firstLine }));
  }
  for (const side of ['before', 'after'])
    if (has(side)) changes.push(spacing({ [side]: changed[side] as number }));
  if (has('lineRule', 'line')) {
    const line = now.line as number;
    changes.push(now.lineRule === 'auto' ? lineSpacing(line) : exactLines(line, now.lineRule === 'exact'));
  }
  for (const name of ['keepNext', 'keepLines', 'pageBreakBefore', 'widowControl'])
    if (has(name)) changes.push(paragraphSwitch(name, changed[name] === true));
  return changes;
}

export function openMarginsDialog(view: WordView, page: PageSettings): void {
  const sides = [
    ['top', tr('Top')],
    ['bottom', tr('Bottom')],
    ['left', tr('Left')],
    ['right', tr('Right')],
    ['header', tr('Header from edge')],
    ['footer', tr('Footer from edge')],
  ] as const;
  const fields = sides.map(([side, label]) => length(side, label, page[side], -30));
  openForm(view, tr('Margins'), [{ fields }], changed => {
    const margins = Object.entries(changed).map(
      ([side, value]) => [side, inPoints(value as number)] as const,
    );
    if (margins.length > 0) view.edit(tr('Page Setup'), setUpPages({ margins: Object.fromEntries(margins) }));
  });
}

export function openStyleDialog(view: WordView): void {
  const name: FormField = { id: 'name', label: tr('Name'), kind: 'text', value: tr('Style1') };
  openForm(view, tr('New Style'), [{ fields: [name] }], ({ name: chosen = name.value }) =>
    view.edit(tr('New Style'), createStyle(String(chosen))),
  );
}

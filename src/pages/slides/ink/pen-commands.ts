// The ribbon's tab for drawing with pens, and its commands.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import { editable } from '#pages/slides/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import type { PenKind } from './pens.ts';

/**
 * Both `penCommands` and `penTab` are built from this list, so a tool added here gets its command
 * and its toggle under the same id, such as `ink.eraser`.
 */
const tools: readonly (readonly [kind: PenKind, label: string, icon: string])[] = [
  ['pen', tr('Pen'), 'Pen'],
  ['highlighter', tr('Highlighter'), 'Highlight'],
  ['eraser', tr('Eraser'), 'Eraser'],
];

/** With the color that each has at first. */
const colors = [
  ['pen', tr('Pen Color'), 'Pen', '#000000'],
  ['highlighter', tr('Highlighter Color'), 'Highlight', '#FFFF00'],
] as const;

/**
 * In points. The choice compares these as text with the current width, so the 2 and 14 that the
 * pens start with have to be among them.
 */
const widths = [0.5, 1, 2, 3, 4, 6, 10, 14, 20];

export const penCommands = commandTable(editable, [
  ...tools.map(([kind, label, icon]) => ({
    id: `ink.${kind}`,
    label,
    icon,
    now: ({ view, enabled }: ReturnType<typeof editable>) => ({
      enabled: enabled && !view.showsSorter,
      checked: view.pens.inHand === kind,
    }),
    // Choosing the tool that is already in hand puts it away, since `take(undefined)` leaves
    // nothing in hand.
    run: ({ view }: ReturnType<typeof editable>) =>
      view.pens.take(view.pens.inHand === kind ? undefined : kind),
  })),
  ...colors.map(([kind, label, icon]) => ({
    id: `ink.${kind}Color`,
    label,
    icon,
    run: ({ view }: ReturnType<typeof editable>, color?: string) => {
      // Only six hex digits pass; a missing color or one of another form changes nothing. As
      // `setInk` also takes up the pen it is given, choosing a highlighter color while the pen is
      // in hand switches to the highlighter.
      if (color && /^#[0-9a-f]{6}$/i.test(color)) view.pens.setInk({ color }, kind);
    },
  })),
  {
    id: 'ink.width',
    label: tr('Width'),
    // With the eraser or nothing in hand, this is the width of the usual pen.
    now: ({ view }) => ({ value: String(view.pens.ink.widthPt) }),
    run: ({ view }, width) => {
      // A missing or unreadable width becomes NaN, which fails this test just as 0 does.
      if (Number(width) > 0) view.pens.setInk({ widthPt: Number(width) });
    },
  },
]);

export const penTab = (): RibbonTab => ({
  id: 'draw',
  label: tr('Draw'),
  groups: [
    {
      label: tr('Pens'),
      controls: tools.map(([kind]) => ({ kind: 'toggle', command: `ink.${kind}`, large: true })),
    },
    {
      label: tr('Ink'),
      controls: [
        ...colors.map(
          ([kind, , , first]) => ({ kind: 'color', command: `ink.${kind}Color`, first }) as const,
        ),
        {
          kind: 'choice',
          command: 'ink.width',
          named: true,
          choices: widths.map(width => ({ value: String(width), label: pointsText(width) })),
        },
      ],
    },
  ],
});

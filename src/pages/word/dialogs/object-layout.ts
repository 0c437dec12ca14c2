// The dialog for how a floating object and the text around it get along.
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { type AnchorPosition, anchorLayout, changeAnchor } from '#docx/edit/objects/place/anchor-layout.ts';
import type { Margins } from '#docx/model/table.ts';
import { choicesOf, type FormField, type FormValues, lengthField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

const sides = [
  { value: 'bothSides', label: tr('Both sides') },
  { value: 'left', label: tr('Left only') },
  { value: 'right', label: tr('Right only') },
  { value: 'largest', label: tr('Largest only') },
];

/**
 * The names serve as ids of the fields and as keys of the distances, so the answer can be read
 * back without a table between them.
 */
const edges: readonly (readonly [keyof Margins, string])[] = [
  ['top', tr('Top')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['right', tr('Right')],
];

type Axis = 'across' | 'down';

/**
 * Stands among the alignments for a place given as a number. It exists only in the form:
 * positionIn turns it into the distance itself.
 */
const offset = 'offset';
const aligned = {
  across: [
    [offset, tr('Distance')],
    ['left', tr('Left')],
    ['center', tr('Center')],
    ['right', tr('Right')],
    ['inside', tr('Inside')],
    ['outside', tr('Outside')],
  ],
  down: [
    [offset, tr('Distance')],
    ['top', tr('Top')],
    ['center', tr('Middle')],
    ['bottom', tr('Bottom')],
    ['inside', tr('Inside')],
    ['outside', tr('Outside')],
  ],
} as const;
const references = {
  across: [
    ['page', tr('Page')],
    ['margin', tr('Margin')],
    ['column', tr('Column ¦of text')],
    ['character', tr('Character')],
  ],
  down: [
    ['page', tr('Page')],
    ['margin', tr('Margin')],
    ['paragraph', tr('Paragraph')],
    ['line', tr('Line ¦of text')],
  ],
} as const;
const axes = [
  ['across', tr('Position across the page')],
  ['down', tr('Position down the page')],
] as const;

/**
 * The position along one axis is either a number or the name of an alignment, but the form needs a
 * field for each. The axis goes in front of the ids, because both axes share one set of values.
 */
function positionFields(axis: Axis, { from, at }: AnchorPosition): readonly FormField[] {
  const known = references[axis];
  // One that is offered nowhere stays as it is.
  const others = known.some(([value]) => value === from) ? [] : [[from, tr('Another place')] as const];
  const isOffset = typeof at === 'number';
  return [
    {
      id: `${axis} at`,
      label: tr('Stands by'),
      kind: 'choice',
      value: isOffset ? offset : at,
      choices: choicesOf(aligned[axis]),
    },
    {
      id: `${axis} from`,
      label: tr('Counted from'),
      kind: 'choice',
      value: from,
      choices: choicesOf([...known, ...others]),
    },
    {
      ...lengthField(`${axis} by`, tr('Distance'), isOffset ? at : 0, -1584),
      // A distance means something only while the object isn't aligned, so the field follows the
      // choice above it.
      when: values => values[`${axis} at`] === offset,
    },
  ];
}

/** What a person changed of where the object stands; nothing where that stays. */
function positionIn(
  axis: Axis,
  changed: FormValues,
  { from, at }: AnchorPosition,
): AnchorPosition | undefined {
  const [side, reference, by] = ['at', 'from', 'by'].map(name => changed[`${axis} ${name}`]);
  // An axis that wasn't touched must stay out of the change altogether, not be written again with
  // its old values.
  if (side === undefined && reference === undefined && by === undefined) return undefined;
  // What wasn't changed is filled in from the present position, since a position is written as a
  // whole. From the page at 72, a new distance of 36 gives 36 from the page; choosing left gives
  // left from the page, and the distance no longer counts. Going from an alignment to a distance
  // without typing one gives 0.
  const way = side ?? (typeof at === 'number' ? offset : at);
  const distance = by ?? (typeof at === 'number' ? at : 0);
  return { from: String(reference ?? from), at: way === offset ? Number(distance) : String(way) };
}

export function openObjectLayout(view: WordRooms, place: DrawingPlace): void {
  const layout = anchorLayout(view.session.document, place);
  // Without a layout to show, no dialog opens.
  if (!layout) return;
  // These ids are names in the layout as well, so their changed values pass into the change as
  // they are.
  const toggle = (id: 'lockAnchor' | 'allowOverlap' | 'layoutInCell', label: string): FormField => ({
    id,
    label,
    kind: 'switch',
    value: layout[id],
  });
  // Which sides the text runs along is asked only where the layout has an answer; otherwise the
  // group is left out of the tab.
  const around: FormField[] = layout.sides
    ? [{ id: 'sides', label: tr('Text runs along'), kind: 'choice', value: layout.sides, choices: sides }]
    : [];
  openForm(
    view,
    tr('Layout Options'),
    [
      {
        label: tr('Position'),
        groups: [
          ...axes.map(([axis, label]) => ({ label, fields: positionFields(axis, layout[axis]) })),
          {
            fields: [
              toggle('lockAnchor', tr('Lock anchor')),
              toggle('allowOverlap', tr('Allow overlap')),
              toggle('layoutInCell', tr('Layout in table cell')),
            ],
          },
        ],
      },
      {
        label: tr('Text'),
        groups: [
          ...(around.length > 0 ? [{ fields: around }] : []),
          {
            label: tr('Distance from text'),
            fields: edges.map(([id, label]) => lengthField(id, label, layout.distance[id])),
          },
        ],
      },
    ],
    changed => {
      if (Object.keys(changed).length === 0) return;
      // Distances that weren't changed are left out, so this can be empty or hold a single side.
      const distance = edges.flatMap(([id]) => (id in changed ? [[id, Number(changed[id])]] : []));
      // Gives pairs of axis and position, for the axes that were touched, to be laid over the
      // change by name.
      const placed = axes.flatMap(([axis]) => {
        const position = positionIn(axis, changed, layout[axis]);
        return position ? [[axis, position]] : [];
      });
      // The spread brings the switches and the sides. The positions and distances are put together
      // from several fields, so they come after it under names of their own.
      const change = {
        ...changed,
        ...Object.fromEntries(placed),
        distance: Object.fromEntries(distance) as Partial<Margins>,
      };
      view.objects.keeping(() => view.edit(tr('Layout Options'), changeAnchor(place, change)));
    },
  );
}

// The dialog for how a floating object and the text around it get along.
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { anchorLayout, changeAnchor } from '#docx/edit/objects/place/anchor-layout.ts';
import type { Margins } from '#docx/model/table.ts';
import { type FormField, lengthField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

const sides = [
  { value: 'bothSides', label: tr('Both sides') },
  { value: 'left', label: tr('Left only') },
  { value: 'right', label: tr('Right only') },
  { value: 'largest', label: tr('Largest only') },
];

const edges: readonly (readonly [keyof Margins, string])[] = [
  ['top', tr('Top')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['right', tr('Right')],
];

export function openObjectLayout(view: WordView, place: DrawingPlace): void {
  const layout = anchorLayout(view.session.document, place);
  if (!layout) return;
  const toggle = (id: 'lockAnchor' | 'allowOverlap' | 'layoutInCell', label: string): FormField => ({
    id,
    label,
    kind: 'switch',
    value: layout[id],
  });
  const around: FormField[] = layout.sides
    ? [{ id: 'sides', label: tr('Text runs along'), kind: 'choice', value: layout.sides, choices: sides }]
    : [];
  openForm(
    view,
    tr('Layout Options'),
    [
      { label: tr('Text'), fields: around },
      {
        label: tr('Distance from text'),
        fields: edges.map(([id, label]) => lengthField(id, label, layout.distance[id])),
      },
      {
        label: tr('Position'),
        fields: [
          toggle('lockAnchor', tr('Lock anchor')),
          toggle('allowOverlap', tr('Allow overlap')),
          toggle('layoutInCell', tr('Layout in table cell')),
        ],
      },
    ].filter(({ fields }) => fields.length > 0),
    changed => {
      if (Object.keys(changed).length === 0) return;
      const distance = edges.flatMap(([id]) => (id in changed ? [[id, Number(changed[id])]] : []));
      const change = { ...changed, distance: Object.fromEntries(distance) as Partial<Margins> };
      view.edit(tr('Layout Options'), changeAnchor(place, change));
    },
  );
}

// The format pane: size, fill, line, effects and text of the selected objects, in every editor.
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import type { DocumentView } from '#pages/shared/document-view.ts';
import { editFromPane } from '#pages/shared/editor/pane-keyboard.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { useStore } from '#pages/shared/store.ts';
import { paintedObjects } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';
import { effectSection, shadowSection } from './effect-sections.ts';
import { fillSection } from './fill-section.ts';
import { letterSection } from './letter-section.ts';
import { lineSection } from './line-section.ts';
import { pictureSection } from './picture-section.ts';
import type { FormatSection, SectionMaker } from './section.ts';
import { sizeSection } from './size-section.ts';
import { solidSection, solidTextSection, turnSection } from './space-sections.ts';
import { altTextSection, textBoxSection } from './text-sections.ts';

/**
 * The order here is the order of the sections in the pane. A maker that has nothing to offer
 * returns an empty list, which `flatMap` drops without leaving a gap.
 */
const makers: readonly SectionMaker[] = [
  sizeSection,
  fillSection,
  lineSection,
  pictureSection,
  shadowSection,
  effectSection,
  solidSection,
  turnSection,
  letterSection,
  solidTextSection,
  textBoxSection,
  altTextSection,
];

function formatSections(editor: ObjectEditor): readonly FormatSection[] {
  const selected = editor.selected();
  if (selected.length === 0) return [];
  // Names in the legend of a chart are nothing but letters.
  const painted = paintedObjects(editor.objects(), selected).filter(
    ({ kind, format }) => kind !== 'chart' || format.outline !== undefined,
  );
  // Makers get both lists: everything selected, and the painted objects without chart legends and
  // the like. The editor may put sections of its own before and after the common ones.
  return [
    ...(editor.ownSections?.() ?? []),
    ...makers.flatMap(make => make(editor, selected, painted)),
    ...(editor.lastSections?.() ?? []),
  ];
}

export interface ObjectPaneProps {
  /** Watched: the pane is drawn anew when its state changes. */
  readonly view: Pick<DocumentView, 'state' | 'subscribe'>;
  readonly editor: ObjectEditor;
}

export function FormatPane({ view, editor }: ObjectPaneProps) {
  // The sections are computed from the editor's current state on each drawing, so without this
  // subscription they would go stale after an edit or a new selection.
  useStore(view);
  const sections = formatSections(editor);
  if (sections.length === 0) return <p className="object-pane">{tr('Select an object to format it.')}</p>;
  // The key is made of the selected ids. Another selection makes React mount a new form, so what
  // was typed for one object isn't carried over to the next.
  return (
    <SectionsPane
      key={editor
        .selected()
        .map(({ id }) => id)
        .join(' ')}
      sections={sections}
      disabled={editor.readOnly}
    />
  );
}

/** Sections as a form; each value takes effect when the person is done with it. */
export function SectionsPane({
  sections,
  disabled,
}: {
  readonly sections: readonly FormatSection[];
  readonly disabled: boolean;
}) {
  // All sections in one flat list, because the form reports its changes by field id, without the
  // section. Ids therefore have to differ across the whole pane.
  const fields = sections.flatMap(section => section.fields);
  return (
    <FormPane
      groups={sections.map(({ label, fields }) => ({ label, fields: fields.map(({ field }) => field) }))}
      disabled={disabled}
      take={changed =>
        editFromPane(() => {
          // Tested with `in`, not by the value: 0, false and an empty text are changes too, such
          // as a glow set to 0 or a switch turned off.
          for (const { field, take } of fields) if (field.id in changed) take(changed[field.id]!);
        })
      }
    />
  );
}

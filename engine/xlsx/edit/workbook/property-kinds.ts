// The edits of what a workbook says of itself.

import { requireBoolean } from '#core/checks/value-checks.ts';
import {
  type DocumentPropertiesEdit,
  editDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import { propertiesFields } from '#core/document-properties/properties-fields.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { recommendReadOnly } from './read-only.ts';
import { showObjects } from './show-objects.ts';

/**
 * Each entry ties the fields that a record may carry to a `run` that gets the editor and these
 * fields. None of the three uses the place that it is given, because they change the workbook as a
 * whole.
 */
export const propertyKinds = {
  set_properties: kind<DocumentPropertiesEdit>({
    fields: propertiesFields,
    step: () => tr('Document Properties'),
    anywhere: always,
    // Title, author and company are stored in package parts of their own, not in the workbook's
    // part, so the edit works on the parts directly.
    run: (editor, _place, properties) =>
      changeParts(editor, parts => editDocumentProperties(parts, properties)),
    help: 'Sets title, author, subject, keywords and the like in `core`, manager and company in `summary`.',
  }),
  recommend_read_only: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Always Open Read-Only'),
    anywhere: always,
    // This opens its own transaction, and does nothing when the workbook already asks for it or
    // already doesn't.
    run: (editor, _place, { on }) => recommendReadOnly(editor, on),
    help: 'Whoever opens the workbook is asked whether to open it as read-only.',
  }),
  show_objects: kind<{ readonly shown: boolean }>({
    fields: { shown: requireBoolean },
    step: () => tr('Show Objects'),
    anywhere: always,
    // Unlike `recommendReadOnly`, this opens no transaction itself, so `run` has to be called
    // within a step.
    run: (editor, _place, { shown }) => showObjects(editor, shown),
    help: 'Hides all pictures, shapes and charts of the workbook, or shows them again.',
  }),
};

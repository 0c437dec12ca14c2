// The edits of what a workbook says of itself.
import {
  type DocumentPropertiesEdit,
  editDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import { propertiesFields } from '#core/document-properties/properties-fields.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';

export const propertyKinds = {
  set_properties: kind<DocumentPropertiesEdit>({
    fields: propertiesFields,
    step: () => tr('Document Properties'),
    anywhere: always,
    run: (editor, _place, properties) =>
      changeParts(editor, parts => editDocumentProperties(parts, properties)),
    help: 'Sets title, author, subject, keywords and the like in `core`, manager and company in `summary`.',
  }),
};

// The edits of what a document says of itself.

import { requireBoolean } from '#core/checks/value-checks.ts';
import {
  type DocumentPropertiesEdit,
  editDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import { propertiesFields } from '#core/document-properties/properties-fields.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { switchSetting } from '#docx/edit/review/track-setting.ts';
import { tr } from '#types/tr.ts';

/**
 * Each entry joins the check of its fields with the command that carries it out. Both commands
 * work on the document as a whole, and neither looks at the selection.
 */
export const documentKinds = {
  set_properties: kind<DocumentPropertiesEdit>({
    fields: propertiesFields,
    step: () => tr('Document Properties'),
    anywhere: always,
    // Writes to the package's parts directly and names nothing to be selected afterwards.
    command: properties => edit => {
      editDocumentProperties(edit.parts, properties);
      return undefined;
    },
    help: 'Sets title, author, subject, keywords and the like in `core`, manager and company in `summary`.',
  }),
  link_styles: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Automatically Update Styles'),
    anywhere: always,
    // `switchSetting` gives the command itself, so there is no inner function here; `on` as false
    // goes the same way as true.
    command: ({ on }) => switchSetting('linkStyles', on),
    help: 'Has styles follow the document’s template whenever it is opened.',
  }),
};

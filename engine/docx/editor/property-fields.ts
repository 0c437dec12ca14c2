// Headers and footers that say the document's title or author by a field do so as soon as that is another one.
import type { OfficePackage } from '#core/package/office-package.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

const propertyField = /^\s*(?:TITLE|SUBJECT|AUTHOR|KEYWORDS|COMMENTS|DOCPROPERTY)\b/i;

/** These fields ask for nothing that only pages know. */
const values = { now: new Date(0), fileName: '', pages: 1, pageOf: () => undefined };

const propertiesOf = (pkg: OfficePackage) =>
  pkg.partNames().flatMap(part => (/^docProps\//i.test(part) ? pkg.partVersion(part) : []));

/** The document after an edit of `before`. */
export function withPropertyFields(model: WordDocumentModel, before: OfficePackage): WordDocumentModel {
  const [old, now] = [propertiesOf(before), propertiesOf(model.package)];
  if (old.length === now.length && old.every((part, at) => part === now[at])) return model;
  let shown = model;
  for (const story of storiesOf(model)) {
    if (!/^(?:hdr|ftr)$/.test(story.address)) continue;
    const opened = new WordEditingDocument(shown, story);
    const on = opened.paragraphCount > 0 ? wholeStory(opened) : caretAt(0, 0);
    shown = runCommand(opened, on, updateFields(values, propertyField)).document.model;
  }
  return shown;
}

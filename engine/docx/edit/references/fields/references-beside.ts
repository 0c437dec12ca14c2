// Whoever has all fields of the text updated means references in notes, headers and text boxes, too, such as “see note 3”.
import type { StoryName } from '#docx/edit/document/story-name.ts';
import type { FieldValues } from '#docx/edit/references/results/field-results.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { storiesWithField } from './stories-with-field.ts';
import { updateFields } from './update-fields.ts';

export interface StoryUpdate {
  readonly story: StoryName;
  readonly command: WordCommand;
  readonly isWhole: true;
}

export function referencesBeside(model: WordDocumentModel, values: FieldValues): readonly StoryUpdate[] {
  const command = updateFields(values, /^\s*(?:REF|NOTEREF|PAGEREF)\b/i);
  return storiesWithField(model, /REF\b/i)
    .filter(({ address }) => address !== BODY)
    .map(story => ({ story, command, isWhole: true }));
}

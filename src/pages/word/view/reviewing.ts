// Who makes tracked changes, and how a document that holds some is shown when it opens.

import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import { reviewerColors } from '#docx/views/reviewer-colors.ts';
import { userName } from '#pages/shared/user-name.ts';

/** Tracked changes of a minute count as one, so seconds aren't told. */
export const newStamp = (): TrackingStamp => ({
  author: userName(),
  date: `${new Date().toISOString().slice(0, 16)}:00Z`,
});

/** All changes show, each reviewer's in a color that stays. */
export function openingView(_model: WordDocumentModel): ViewOptions {
  return { markup: { view: 'all', authorColor: reviewerColors([], userName()) } };
}

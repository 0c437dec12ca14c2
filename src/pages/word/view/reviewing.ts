// Who makes tracked changes, and how a document that holds some is shown when it opens.

import { peopleOf } from '#docx/edit/parts/people.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { MarkStyle, MarkupOptions } from '#docx/views/markup-options.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import { reviewerColors } from '#docx/views/reviewer-colors.ts';
import { region, userName } from '#pages/shared/settings/settings.ts';

/** Tracked changes of a minute count as one, so seconds aren't told. */
export const newStamp = (): TrackingStamp => ({
  author: userName(),
  date: `${new Date().toISOString().slice(0, 16)}:00Z`,
});

/** All changes show, each reviewer's in a color that stays, marked as the person chose last. */
export function openingView(model: WordDocumentModel): ViewOptions {
  return {
    markup: { ...keptMarkup(), view: 'all', authorColor: reviewerColors(peopleOf(model), userName()) },
    locale: region(),
  };
}

const place = 'word.markup';

/** Keeps how changes are marked for documents that are opened later; what is left out belongs to this one alone. */
export const keepMarkup = ({ style, deletionsInBalloons }: MarkupOptions): void =>
  localStorage.setItem(place, JSON.stringify({ style, deletionsInBalloons }));

function keptMarkup(): Pick<MarkupOptions, 'style' | 'deletionsInBalloons'> {
  try {
    const { style, deletionsInBalloons } = JSON.parse(localStorage.getItem(place) ?? '{}') as MarkupOptions;
    const isMark = (mark: MarkStyle | undefined) => typeof mark?.mark === 'string';
    return {
      ...(isMark(style?.insertions) && isMark(style?.deletions) && { style: style! }),
      ...(deletionsInBalloons === true && { deletionsInBalloons }),
    };
  } catch {
    return {};
  }
}

// The edits of ready-made pieces.
import { nullOr, oneOf } from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { type CoverDesign, coverDesigns } from './cover-designs.ts';
import { insertCoverPage, removeCoverPage } from './cover-page.ts';

/**
 * Gives cover pages to the edit list as one record kind: the field check lets through a listed
 * design or null, and that value alone picks the command to run.
 */
export const blockKinds = {
  set_cover_page: kind<{ readonly design: CoverDesign | null }>({
    fields: { design: nullOr(oneOf(...coverDesigns)) },
    step: () => tr('Cover Page'),
    // No design name is empty, so only null takes the cover away.
    command: ({ design }) => (design ? insertCoverPage(design) : removeCoverPage),
    help: 'Puts a page with title, subtitle, author and date before all others, or takes it away.',
    anywhere: always,
  }),
};

// The operation that takes over changes of another version.
import { listOf, record } from '#core/checks/list-checks.ts';
import { must, optional, requireNonNegativeInteger, requireString } from '#core/checks/value-checks.ts';
import { parseRevisionId } from '#pptx/compare/revisions.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { sourcePackage } from '#pptx/edit/batch/source-package.ts';
import { tr } from '#types/tr.ts';
import { type Acceptance, acceptRevisions } from './accept-revisions.ts';

/**
 * Describes the operation to the batch: which fields it takes, how they are checked, and that
 * `acceptRevisions` carries it out. That function parses the ids again without looking for
 * failures, so it relies on this check.
 */
const revision = must(value => parseRevisionId(String(value)) !== undefined, 'must name a change');

/**
 * The source package may be left out, since deletions and moves need nothing from it.
 */
export const reviewKinds = {
  'deck.acceptRevisions': kind<Acceptance>({
    fields: {
      sourcePackage: optional(sourcePackage),
      revisions: listOf(
        record({
          id: revision,
          place: optional(record({ index: requireNonNegativeInteger, behind: optional(requireString) })),
        }),
      ),
    },
    takesSourcePackage: true,
    step: () => tr('Accept Changes'),
    run: acceptRevisions,
    // It takes a whole presentation.
    help: false,
  }),
};

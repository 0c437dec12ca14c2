// The operations on a presentation as a whole.
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { listOf, record } from '#pptx/edit/checks/list-checks.ts';
import {
  must,
  optional,
  optionalString,
  requireNonNegativeInteger,
  requireString,
} from '#pptx/edit/checks/value-checks.ts';
import {
  ensureHandoutMaster,
  ensureNotesMaster,
  type MasterOptions,
} from '#pptx/edit/masters/ensure-master.ts';
import { applyCustomShows, type CustomShow } from './custom-shows.ts';
import { isLanguageTag } from './language.ts';
import { applyDeckSections, type Section } from './sections.ts';

/**
 * `String` lets the pattern run on a value of any type: 5 becomes "5" and fails, since a tag
 * begins with two or three letters.
 */
const language = optional(must(value => isLanguageTag(String(value)), 'must be a language tag'));
const masterFields = { lang: language, date: optionalString };
/**
 * Braces around exactly 36 hex digits or hyphens, in either case. An empty id does not get this
 * far, because the `id` field below tests for it first.
 */
const sectionId = must(value => /^\{[0-9A-Fa-f-]{36}\}$/.test(String(value)), 'must be the id of a section');

/**
 * Each entry joins the checks for an operation's fields with a `run` that applies them to the
 * builder of the scope.
 */
export const presentationKinds = {
  /** All sections of the deck; together they count its slides. */
  'deck.sections': kind<{ readonly sections: readonly Section[] }>({
    fields: {
      sections: listOf(
        record({
          id: optional((errors, value, path) => value !== '' && sectionId(errors, value, path)),
          name: requireString,
          slideCount: requireNonNegativeInteger,
        }),
      ),
    },
    holdsSlideNumbers: true,
    // The result is passed on to the caller of `run`, whereas the two master operations drop
    // theirs with `void`.
    run: (scope, { sections }) => applyDeckSections(scope.builder, sections),
  }),
  'deck.customShows': kind<{ readonly shows: readonly CustomShow[] }>({
    fields: {
      shows: listOf(
        record({ id: optionalString, name: requireString, slideIndexes: listOf(requireNonNegativeInteger) }),
      ),
    },
    holdsSlideNumbers: true,
    run: (scope, { shows }) => applyCustomShows(scope.builder, shows),
  }),
  'deck.ensureNotesMaster': kind<MasterOptions>({
    fields: masterFields,
    run: (scope, options) => void ensureNotesMaster(scope.builder, options),
  }),
  'presentation.ensureHandoutMaster': kind<MasterOptions>({
    fields: masterFields,
    run: (scope, options) => void ensureHandoutMaster(scope.builder, options),
  }),
};

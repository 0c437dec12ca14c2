// The operations on a presentation as a whole.
import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  isRecord,
  must,
  numberFrom,
  oneOf,
  optional,
  optionalString,
  type Passed,
  requireBoolean,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import type { DocumentPropertiesEdit } from '#core/document-properties/package-properties.ts';
import { propertiesFields } from '#core/document-properties/properties-fields.ts';
import { resizeSlides } from '#pptx/building/slide-size/resize-slides.ts';
import type { ShowSettings } from '#pptx/deck-model/show-settings.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import {
  ensureHandoutMaster,
  ensureNotesMaster,
  type MasterOptions,
} from '#pptx/edit/masters/ensure-master.ts';
import { type NotesSize, setNotesSize } from '#pptx/edit/masters/notes-size.ts';
import { type PageFooters, setPageFooters } from '#pptx/edit/masters/page-footers.ts';
import { editDeckProperties } from '#pptx/properties/deck-properties.ts';
import { tr } from '#types/tr.ts';
import { applyCustomShows, type CustomShow } from './custom-shows.ts';
import { type GuideEdit, setGuides } from './guides.ts';
import { isLanguageTag } from './language.ts';
import { recommendReadOnly } from './read-only.ts';
import { replaceFont } from './replace-font.ts';
import { applyDeckSections, type Section } from './sections.ts';
import { setShowSettings } from './show-settings.ts';
import { setViewState, type ViewState } from './view-state.ts';

/**
 * Takes tags such as en-US, but not en_US. String() lets the check run on a value of any type: a
 * number turns into digits, which the pattern refuses.
 */
const language = optional(must(value => isLanguageTag(String(value)), 'must be a language tag'));
/**
 * Shared by the notes master and the handout master, which take the same options.
 */
const masterFields = { lang: language, date: optionalString };
/**
 * Braces around 36 hex digits and hyphens, the length of a written GUID. The sections operation
 * lets an empty id past this check, as it does a missing one.
 */
const sectionId = must(value => /^\{[0-9A-Fa-f-]{36}\}$/.test(String(value)), 'must be the id of a section');

/**
 * Both numbers must be positive, so neither side of the ratio can be zero.
 */
const scale = record({ n: requirePositive, d: requirePositive });
/**
 * EMU are whole numbers, so fractions are refused, as are zero, negative lengths and numbers too
 * large to be exact.
 */
const pageLength = must(value => Number.isSafeInteger(value) && Number(value) > 0, 'must be a length in EMU');

/**
 * Slide indexes counted from 0, as the check for non-negative integers allows.
 */
const someSlides = record({ from: requireNonNegativeInteger, to: requireNonNegativeInteger });
/**
 * A number here, while the id of a CustomShow is decimal text: the show with id "3" is given as 3.
 * shownSlides takes this form as soon as customShow is present, so a wrong value there is reported
 * as such and not as a missing from and to.
 */
const customShow = record({ customShow: requireNonNegativeInteger });

/** A stretch of slides, or a custom show by its id. */
const shownSlides: Check<Passed<typeof someSlides> | Passed<typeof customShow>> = (errors, value, path) =>
  (isRecord(value) && value.customShow !== undefined ? customShow : someSlides)(errors, value, path);

/**
 * Keyed by the name of the operation. The type argument says what run receives and fields holds
 * the checks for it at run time, so a new field needs both. Nearly all the work is done in the
 * modules that run calls; the slide size alone is converted and checked here.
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
    isDeckWide: true,
    step: () => tr('Sections'),
    // Sections carry counts, not slide indexes, so their order matters: counts of 2 and 3 put
    // slides 0 and 1 in the first section and slides 2 to 4 in the second.
    run: (scope, { sections }) => applyDeckSections(scope.builder, sections),
    help: 'Divides the slides into sections, which together hold all of them; an empty list takes them away.',
    example: {
      sections: [
        { name: 'Start', slideCount: 1 },
        { name: 'Rest', slideCount: 1 },
      ],
    },
  }),
  'deck.customShows': kind<{ readonly shows: readonly CustomShow[] }>({
    fields: {
      shows: listOf(
        record({ id: optionalString, name: requireString, slideIndexes: listOf(requireNonNegativeInteger) }),
      ),
    },
    holdsSlideNumbers: true,
    isDeckWide: true,
    step: () => tr('Custom Shows'),
    // The list replaces all stored shows, so one left out is gone. A show keeps its id only when
    // it is passed along; without one it counts as new. The indexes 1, 0 of the example play the
    // second slide before the first.
    run: (scope, { shows }) => applyCustomShows(scope.builder, shows),
    help: 'Keeps shows of some of the slides, in their own order; all that are to stay come along.',
    example: { shows: [{ name: 'Short', slideIndexes: [1, 0] }] },
  }),
  /** What notes pages and handouts show in their corners; what is left out isn't shown. */
  'presentation.pageFooters': kind<PageFooters>({
    fields: {
      date: optional(record({ text: requireString, field: optionalString, lang: optionalString })),
      header: optionalString,
      footer: optionalString,
      number: requireBoolean,
    },
    isDeckWide: true,
    step: () => tr('Header and Footer'),
    run: setPageFooters,
    help: 'What notes pages and handouts show in their corners.',
    example: { header: 'Draft', footer: 'Sales', number: true },
  }),
  'presentation.viewState': kind<ViewState>({
    fields: {
      lastView: optional(all(requireString, namedAs('ViewType'))),
      restoredLeft: optional(numberFrom(0, 100_000)),
      restoredTop: optional(numberFrom(0, 100_000)),
      slideScale: optional((errors, value, path) => {
        // The word fit stands for a scale without numbers; anything else must be a proper ratio.
        // The check adds its findings to errors, so nothing is returned for fit.
        if (value !== 'fit') scale(errors, value, path);
      }),
      sorterScale: optional(scale),
      gridSpacing: optional(record({ cx: requirePositive, cy: requirePositive })),
      snapToGrid: optional(requireBoolean),
    },
    step: () => tr('Grid Options'),
    run: setViewState,
    // How somebody looks at the presentation is theirs.
    help: false,
  }),
  'presentation.readOnlyRecommended': kind<{ readonly enabled: boolean }>({
    fields: { enabled: requireBoolean },
    isDeckWide: true,
    step: () => tr('Always Open Read-Only'),
    // The scope is handed over whole, unlike for sections and shows, which need just the builder.
    run: (scope, { enabled }) => recommendReadOnly(scope, enabled),
    help: 'Whether others are asked to open the file for reading only.',
  }),
  /** How large notes pages and handouts are, in EMU. */
  'presentation.notesSize': kind<NotesSize>({
    fields: { cx: pageLength, cy: pageLength },
    step: () => tr('Notes and Handouts'),
    run: setNotesSize,
    // It means paper, which who prints knows.
    help: false,
  }),
  'deck.replaceFonts': kind<{ readonly from: string; readonly to: string }>({
    fields: { from: requireString, to: requireString },
    isDeckWide: true,
    step: () => tr('Replace Fonts'),
    // Both names are required, but whether the deck uses the first one isn't checked here.
    run: (scope, { from, to }) => replaceFont(scope, from, to),
    help: 'Has all text of one font use another.',
  }),
  /** The lines to which shapes are aligned, in points from the slide's top left corner; masters and layouts have their own. */
  'presentation.guides': kind<{ readonly guides: readonly GuideEdit[] }>({
    fields: {
      guides: listOf(
        record({
          orientation: oneOf('horizontal', 'vertical'),
          position: requireNumber,
          color: optionalString,
        }),
      ),
    },
    step: () => tr('Guides'),
    // The target isn't among the fields above; it comes with the operation and may be missing.
    // setGuides then writes the guides of the presentation and their copy in its view.
    run: (scope, { guides, target }) => setGuides(scope, guides, target),
    // They help a hand with a pointer.
    help: false,
  }),
  /** How the slides are shown; missing fields stand for all slides. */
  'presentation.show': kind<{ readonly show: ShowSettings }>({
    fields: {
      show: record({
        kind: oneOf('speaker', 'browse', 'kiosk'),
        loops: requireBoolean,
        withoutAnimation: requireBoolean,
        isManual: requireBoolean,
        slides: optional(shownSlides),
      }),
    },
    holdsSlideNumbers: true,
    isDeckWide: true,
    step: () => tr('Set Up Slide Show'),
    // Only the inner record is passed on. When its slides are missing, that reaches
    // setShowSettings as undefined and means all slides.
    run: (scope, { show }) => setShowSettings(scope, show),
    help: 'How the slides are shown: by a speaker, in a window or without anybody.',
    example: { show: { kind: 'kiosk', loops: true, withoutAnimation: false, isManual: false } },
  }),
  'deck.ensureNotesMaster': kind<MasterOptions>({
    fields: masterFields,
    step: () => tr('Notes'),
    // void drops what the call gives back, so run returns nothing, and the result of making the
    // master goes no further.
    run: (scope, options) => void ensureNotesMaster(scope.builder, options),
    // Whatever needs the master makes it.
    help: false,
  }),
  'presentation.ensureHandoutMaster': kind<MasterOptions>({
    fields: masterFields,
    step: () => tr('Notes and Handouts'),
    // As with the notes master, the result is dropped; the options pass through unchanged.
    run: (scope, options) => void ensureHandoutMaster(scope.builder, options),
    // Whatever needs the master makes it.
    help: false,
  }),
  /** Everything on the slides, their layouts and masters finds a place on the new ones. */
  'presentation.slideSize': kind<{ readonly width: number; readonly height: number }>({
    fields: { width: requirePositive, height: requirePositive },
    isDeckWide: true,
    step: () => tr('Slide Size'),
    run(scope, { width, height, unit }) {
      // Converted first, because the limits below are in EMU while the operation may use another
      // unit. Taken as points, the 720 by 540 of the example become 9,144,000 by 6,858,000 EMU, or
      // 10 by 7.5 inches.
      const size = { widthEmu: toEmu(width, unit), heightEmu: toEmu(height, unit) };
      // An inch has 914,400 EMU, so the range is 1 to 56 inches with both ends allowed: 56 times
      // 914,400 is 51,206,400.
      const isPossible = (length: number) => length >= 914_400 && length <= 51_206_400;
      // Width and height must both fit. The check for positive numbers in fields can't do this, as
      // it doesn't know the unit. It throws before resizeSlides, so a wrong size changes nothing.
      if (!Object.values(size).every(isPossible))
        throw new Error('Slides are from 1 to 56 inches wide and high');
      resizeSlides(scope.builder, size);
    },
    help: 'Gives all slides another size; what is on them finds its place.',
    example: { width: 720, height: 540 },
  }),
  /** Title, author and the like, and properties that somebody named. */
  'presentation.properties': kind<DocumentPropertiesEdit>({
    fields: propertiesFields,
    isDeckWide: true,
    step: () => tr('Document Properties'),
    // Works on the parts of the package and takes the whole operation, in which core and summary
    // stand as separate groups.
    run: (scope, operation) => editDeckProperties(scope.parts, operation),
    help: 'Sets title, author, subject, keywords and the like in `core`, manager and company in `summary`.',
    example: { core: { title: 'Plan' } },
  }),
};

// The operations on a presentation as a whole.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  must,
  oneOf,
  optional,
  optionalString,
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
import { applyCustomShows, type CustomShow } from './custom-shows.ts';
import { type GuideEdit, setGuides } from './guides.ts';
import { isLanguageTag } from './language.ts';
import { recommendReadOnly } from './read-only.ts';
import { replaceFont } from './replace-font.ts';
import { applyDeckSections, type Section } from './sections.ts';
import { setShowSettings } from './show-settings.ts';
import { setViewState, type ViewState } from './view-state.ts';

const language = optional(must(value => isLanguageTag(String(value)), 'must be a language tag'));
const masterFields = { lang: language, date: optionalString };
const sectionId = must(value => /^\{[0-9A-Fa-f-]{36}\}$/.test(String(value)), 'must be the id of a section');

const scale = record({ n: requirePositive, d: requirePositive });
const pageLength = must(value => Number.isSafeInteger(value) && Number(value) > 0, 'must be a length in EMU');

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
  /** What notes pages and handouts show in their corners; what is left out isn't shown. */
  'presentation.pageFooters': kind<PageFooters>({
    fields: {
      date: optional(record({ text: requireString, field: optionalString, lang: optionalString })),
      header: optionalString,
      footer: optionalString,
      number: requireBoolean,
    },
    run: setPageFooters,
  }),
  'presentation.viewState': kind<ViewState>({
    fields: {
      lastView: optionalString,
      restoredLeft: optional(requireNumber),
      restoredTop: optional(requireNumber),
      slideScale: optional((errors, value, path) => {
        if (value !== 'fit') scale(errors, value, path);
      }),
      sorterScale: optional(scale),
      gridSpacing: optional(record({ cx: requirePositive, cy: requirePositive })),
      snapToGrid: optional(requireBoolean),
    },
    run: setViewState,
  }),
  'presentation.readOnlyRecommended': kind<{ readonly enabled: boolean }>({
    fields: { enabled: requireBoolean },
    run: (scope, { enabled }) => recommendReadOnly(scope, enabled),
  }),
  /** How large notes pages and handouts are, in EMU. */
  'presentation.notesSize': kind<NotesSize>({
    fields: { cx: pageLength, cy: pageLength },
    run: setNotesSize,
  }),
  'deck.replaceFonts': kind<{ readonly from: string; readonly to: string }>({
    fields: { from: requireString, to: requireString },
    run: (scope, { from, to }) => replaceFont(scope, from, to),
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
    run: (scope, { guides, target }) => setGuides(scope, guides, target),
  }),
  /** How the slides are shown; missing fields stand for all slides. */
  'presentation.show': kind<{ readonly show: ShowSettings }>({
    fields: {
      show: record({
        kind: oneOf('speaker', 'browse', 'kiosk'),
        loops: requireBoolean,
        withoutAnimation: requireBoolean,
        isManual: requireBoolean,
        slides: optional(
          record({
            from: optional(requireNonNegativeInteger),
            to: optional(requireNonNegativeInteger),
            customShow: optional(requireNonNegativeInteger),
          }),
        ),
      }),
    },
    holdsSlideNumbers: true,
    run: (scope, { show }) => setShowSettings(scope, show),
  }),
  'deck.ensureNotesMaster': kind<MasterOptions>({
    fields: masterFields,
    run: (scope, options) => void ensureNotesMaster(scope.builder, options),
  }),
  'presentation.ensureHandoutMaster': kind<MasterOptions>({
    fields: masterFields,
    run: (scope, options) => void ensureHandoutMaster(scope.builder, options),
  }),
  /** Everything on the slides, their layouts and masters finds a place on the new ones. */
  'presentation.slideSize': kind<{ readonly width: number; readonly height: number }>({
    fields: { width: requirePositive, height: requirePositive },
    run(scope, { width, height, unit }) {
      const size = { widthEmu: toEmu(width, unit), heightEmu: toEmu(height, unit) };
      const isPossible = (length: number) => length >= 914_400 && length <= 51_206_400;
      if (!Object.values(size).every(isPossible))
        throw new Error('Slides are from 1 to 56 inches wide and high');
      resizeSlides(scope.builder, size);
    },
  }),
  /** Title, author and the like, and properties that somebody named. */
  'presentation.properties': kind<DocumentPropertiesEdit>({
    fields: propertiesFields,
    run: (scope, operation) => editDeckProperties(scope.parts, operation),
  }),
};

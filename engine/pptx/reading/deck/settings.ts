// Reads what holds for the deck as a whole: sections, shows, guides and how it was last looked at.

import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import type { CustomShow, DeckModel, DeckSection, Scale } from '#pptx/deck-model/deck.ts';
import type { ShowSettings } from '#pptx/deck-model/show-settings.ts';
import type { DeckPackage, ListedPart } from '#pptx/reading/package/deck-package.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import { readGuides } from '#pptx/reading/slides/guides.ts';
import { readPageField } from '#pptx/reading/slides/notes.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * The part of DeckModel that readSettings fills. A reader answers undefined for what the deck does
 * not state, and that key is then left out of the result.
 */
type Settings = Pick<
  DeckModel,
  | 'firstSlideNum'
  | 'sections'
  | 'customShows'
  | 'show'
  | 'guides'
  | 'readOnlyRecommended'
  | 'notesSize'
  | 'handoutFields'
  | 'gridSpacing'
  | 'viewSnap'
  | 'lastView'
  | 'normalView'
  | 'sorterScale'
>;

/** No grid is coarser than two inches. */
const maxGridSpacingEmu = 1_828_800;

/**
 * The order of slides matters: sections and custom shows name slides by their index in this array,
 * so it must be the array the deck model counts by.
 */
export function readSettings(source: DeckPackage, slides: readonly ListedPart[]): Settings {
  const { presentation, mainPath } = source;
  const viewPath = source.related(mainPath, 'viewProps');
  const view = viewPath === undefined ? undefined : source.treeOnce(viewPath);
  // The loose type lets the loop below delete keys, but the compiler then compares none of these
  // values with Settings. Names and shapes have to be kept right by hand.
  const settings: Record<string, unknown> = {
    sections: readSections(presentation, slides),
    customShows: readCustomShows(source, slides),
    show: readShow(source),
    // Older files keep their guides with the view.
    guides: readGuides(presentation, descendants(child(view, 'slideViewPr'), 'guide')),
    readOnlyRecommended: recommendsReadOnly(source),
    notesSize: readNotesSize(presentation),
    handoutFields: readHandoutFields(source),
    gridSpacing: readGrid(child(view, 'gridSpacing')),
    viewSnap: readSnap(view),
    lastView: attrIfAny(view, 'lastView'),
    normalView: readNormalView(view),
    sorterScale: readScale(child(view, 'sorterViewPr')),
  };
  // Only undefined is dropped; false, zero and empty lists are real settings and stay.
  for (const key of Object.keys(settings)) if (settings[key] === undefined) delete settings[key];
  return { firstSlideNum: numberAttr(presentation, 'firstSlideNum', 1), ...settings };
}

/**
 * A sectionLst without sections gives an empty list, while a presentation without sectionLst gives
 * undefined.
 */
function readSections(presentation: XmlNode, slides: readonly ListedPart[]): DeckSection[] | undefined {
  const list = descendants(child(presentation, 'extLst'), 'sectionLst')[0];
  if (list === undefined) return undefined;
  // Entries carry slide ids, which are turned into indexes in the section's own order. With slides
  // numbered 256, 257 and 260, a section listing 260, 256 and 999 gets [2, 0], since the unknown
  // id ends as -1 and is filtered out.
  return children(list, 'section').map(section => ({
    id: attr(section, 'id'),
    name: attr(section, 'name'),
    slides: children(child(section, 'sldIdLst'), 'sldId')
      .map(entry => slides.findIndex(slide => slide.number === numberAttr(entry, 'id')))
      .filter(index => index >= 0),
  }));
}

/**
 * Unlike sections, shows name slides by relationship, so each entry goes from id to part path to
 * index. An entry whose relationship is not found drops out, and a slide listed twice appears
 * twice.
 */
function readCustomShows(source: DeckPackage, slides: readonly ListedPart[]): CustomShow[] | undefined {
  const shows = children(child(source.presentation, 'custShowLst'), 'custShow');
  if (shows.length === 0) return undefined;
  return shows.map(show => ({
    id: numberAttr(show, 'id', 0),
    name: attr(show, 'name'),
    slides: children(child(show, 'sldLst'), 'sld')
      .map(entry => source.link(source.mainPath, relationshipIdOf(entry))?.target)
      .map(path => slides.findIndex(slide => slide.path === path))
      .filter(index => index >= 0),
  }));
}

function readShow(source: DeckPackage): ShowSettings | undefined {
  const path = source.related(source.mainPath, 'presProps');
  const show = child(path === undefined ? undefined : source.treeOnce(path), 'showPr');
  if (show === undefined) return undefined;
  const [range, custom] = [child(show, 'sldRg'), child(show, 'custShow')];
  // Animation and timings count as on unless their attribute is explicitly false. The range is
  // stored from one and becomes zero-based with both ends included: st 2 and end 5 give from 1 to
  // 4. When range and custom show are both present, the later spread wins, so the custom show
  // stands.
  return {
    kind: child(show, 'kiosk') ? 'kiosk' : child(show, 'browse') ? 'browse' : 'speaker',
    loops: booleanAttr(show, 'loop') ?? false,
    withoutAnimation: booleanAttr(show, 'showAnimation') === false,
    isManual: booleanAttr(show, 'useTimings') === false,
    ...(range && { slides: { from: numberAttr(range, 'st', 1) - 1, to: numberAttr(range, 'end', 1) - 1 } }),
    ...(custom && { slides: { customShow: numberAttr(custom, 'id', 0) } }),
  };
}

function recommendsReadOnly(source: DeckPackage): true | undefined {
  const path = source.related(source.mainPath, 'presProps');
  const properties = path === undefined ? undefined : source.treeOnce(path);
  const [told] = descendants(child(properties, 'extLst'), 'readOnlyRecommended');
  // The element's presence is enough; only an explicit false val cancels it. The answer is true or
  // undefined, so a deck without the recommendation has no such key.
  return told && booleanAttr(told, 'val') !== false ? true : undefined;
}

function readNotesSize(presentation: XmlNode): DeckModel['notesSize'] {
  const size = child(presentation, 'notesSz');
  const [width, height] = [numberAttr(size, 'cx', 0), numberAttr(size, 'cy', 0)];
  // Both sides must be positive, and a missing one counts as zero. At 12,700 EMU to the point,
  // 6,858,000 by 9,144,000 becomes 540 by 720.
  return width > 0 && height > 0 ? { width: width / emuPerPoint, height: height / emuPerPoint } : undefined;
}

/** Those of a master that nobody has set up are its prompts. */
function readHandoutFields(source: DeckPackage): DeckModel['handoutFields'] {
  const path = source.related(source.mainPath, 'handoutMaster');
  const master = path === undefined ? undefined : source.treeOnce(path);
  const flags = child(master, 'hf');
  if (!flags) return undefined;
  const fields = descendants(child(master, 'cSld'), 'sp').flatMap(readPageField);
  // The flag attribute has the same name as the field's type. A field without a flag stays; only
  // an explicit false removes it.
  return fields.filter(({ type }) => booleanAttr(flags, type) !== false);
}

function readGrid(grid: XmlNode | undefined): DeckModel['gridSpacing'] {
  const [width, height] = [numberAttr(grid, 'cx', 0), numberAttr(grid, 'cy', 0)];
  // One side out of range discards the whole spacing; nothing is clamped. The limit itself is
  // still accepted and comes out as 144 points.
  const valid = [width, height].every(size => size > 0 && size <= maxGridSpacingEmu);
  return valid ? { width: width / emuPerPoint, height: height / emuPerPoint } : undefined;
}

function readSnap(view: XmlNode | undefined): DeckModel['viewSnap'] {
  const common = child(child(view, 'slideViewPr'), 'cSldViewPr');
  if (common === undefined) return undefined;
  return {
    snapToGrid: booleanAttr(common, 'snapToGrid') ?? true,
    snapToObjects: booleanAttr(common, 'snapToObjects') ?? false,
  };
}

function readNormalView(view: XmlNode | undefined): DeckModel['normalView'] {
  const normal = child(view, 'normalViewPr');
  // No default is passed here, so a stored size of 0 stays distinct from a missing one.
  const left = numberAttr(child(normal, 'restoredLeft'), 'sz');
  const top = numberAttr(child(normal, 'restoredTop'), 'sz');
  const slideScale = readScale(child(view, 'slideViewPr'));
  if (left === undefined && top === undefined && slideScale === undefined) return undefined;
  return {
    ...(left !== undefined && { restoredLeft: left }),
    ...(top !== undefined && { restoredTop: top }),
    ...(slideScale && { slideScale }),
  };
}

/** A view whose zoom follows the window has none of its own. */
function readScale(view: XmlNode | undefined): Scale | undefined {
  // Tested before the scale is read, because a stored scale may be present beside varScale and
  // would otherwise be taken for a fixed zoom.
  if (booleanAttr(descendants(view, 'cViewPr')[0], 'varScale')) return undefined;
  const scale = descendants(view, 'sx')[0];
  const [n, d] = [numberAttr(scale, 'n', 0), numberAttr(scale, 'd', 0)];
  // The zoom stays a fraction, taken from the horizontal scale alone. A zero or missing part gives
  // no scale, which also keeps the denominator usable.
  return n !== 0 && d !== 0 ? { n, d } : undefined;
}

// An old presentation as it is read, before anything of it is written anew.

import { type ArtPicture, ArtPictures, pictureStore } from '#legacy/art/pictures.ts';
import { ART, artRecords, inside as insideArt } from '#legacy/art/records.ts';
import { stretch, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import type { OldObject } from '#legacy/shared/embedded-files.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { addedBy, bulletPictures, slideNumberings } from './additions.ts';
import { type PptComment, readComments, type TextBudget } from './comments.ts';
import { isEncrypted, PartsByNumber, PptReadError } from './edits.ts';
import { readLanguage } from './language-runs.ts';
import { type PptLink, readLinks } from './links.ts';
import { readLevelBullets } from './numbering.ts';
import { readObjects } from './objects.ts';
import { child, inside, type PptRecord, RT, records } from './records.ts';
import { type PptDrawing, readPptDrawing } from './shapes.ts';
import { type FooterSettings, headersFooters, type RawText, rawTexts, stringOf } from './text.ts';
import { type MasterStyle, readMasterStyle, type TextLooks } from './text-looks.ts';
import { emuOf } from './units.ts';

/**
 * `persistId` finds the record in `PartsByNumber`, while `slideId` is the number by which
 * numberings and a slide's reference to its notes name the entry. The two must not be mixed up.
 */
export interface SlideListEntry {
  readonly persistId: number;
  readonly slideId: number;
  readonly texts: readonly RawText[];
}

/** Eight colors as six digits: ground, text, shadows, titles, fills, accent, links, followed links. */
export type ColorScheme = readonly string[];

interface PptPage extends PptDrawing {
  readonly id: number;
  readonly name?: string;
  readonly scheme?: ColorScheme;
  /** What newer programs keep beside the records of old ones. */
  readonly records: readonly PptRecord[];
}

export interface PptMaster extends PptPage {
  /** By kinds of text. */
  readonly styles: ReadonlyMap<number, MasterStyle>;
  /** Of a title master: the master whose titles it shows. */
  readonly masterId?: number;
}

export interface PptNotes extends PptDrawing {
  readonly footers?: FooterSettings;
}

export interface PptSlide extends PptPage {
  readonly masterId: number;
  /** The number of its arrangement. */
  readonly arrangement: number;
  readonly showsMasterObjects: boolean;
  readonly followsMasterScheme: boolean;
  readonly followsMasterBackground: boolean;
  readonly isHidden: boolean;
  readonly footers?: FooterSettings;
  readonly notes?: PptNotes;
  readonly comments: readonly PptComment[];
}

export interface PptSize {
  readonly cx: number;
  readonly cy: number;
}

export interface PptPresentation extends TextLooks {
  readonly size: PptSize;
  readonly notesSize: PptSize;
  readonly firstNumber: number;
  /** Whether date, footer and number stay away from title slides. */
  readonly hasBareTitles: boolean;
  readonly hasMacros: boolean;
  /** How many sounds and videos its slides play. */
  readonly clips: number;
  readonly slides: readonly PptSlide[];
  readonly masters: readonly PptMaster[];
  readonly notesMaster?: PptMaster;
  /** How texts look that are neither titles nor texts of a layout. */
  readonly otherStyle?: MasterStyle;
  readonly links: ReadonlyMap<number, PptLink>;
  readonly picture: (index: number) => ArtPicture | undefined;
  readonly objects: ReadonlyMap<number, OldObject>;
  readonly bulletPictures: ReadonlyMap<number, ArtPicture>;
}

/** Some programs keep a second presentation for still older ones in the same file. */
const streamsOf = (streams: Streams): Streams => streams.within('PP97_DUALSTORAGE') ?? streams;

/** Fails with `PptReadError` on what is no presentation, or has a password. */
export function readPptPresentation(all: Streams): PptPresentation {
  const streams = streamsOf(all);
  const stream = streams.read('PowerPoint Document');
  const user = streams.read('Current User');
  if (!stream) throw new PptReadError('damaged', 'There is no presentation');
  // Asked before a record is read, so that a password is reported as one; `convertPresentation`
  // turns only this reason into its own refusal.
  if (isEncrypted(user)) throw new PptReadError('encrypted', 'The presentation has a password');
  // Read from the outer streams, even when the presentation itself comes from the inner storage.
  const properties = all.read('\x05DocumentSummaryInformation');
  return new DeckReader(stream, user, streams.read('Pictures'), properties).read();
}

const lists = { slides: 0, masters: 1, notes: 2 } as const;

/** Two kinds of videos, then sounds: MIDI, of a CD, in the file, in a file of their own. */
const clipTypes: ReadonlySet<number> = new Set([0x1006, 0x1007, 0x100d, 0x100e, 0x100f, 0x1010]);

/**
 * The constructor finds the document and what its pages share: fonts, language and numberings.
 * `read` then goes through masters, notes and slides. A page that fails is left out alone, but a
 * missing document, or a deck with neither masters nor slides, ends the whole reading.
 */
class DeckReader {
  readonly #parts: PartsByNumber;
  readonly #document: readonly PptRecord[];
  readonly #looks: TextLooks;
  readonly #pictures: Uint8Array | undefined;
  readonly #properties: Uint8Array | undefined;
  readonly #numbered: ReturnType<typeof slideNumberings>;
  /**
   * One count for the whole file, raised by `readComments` from slide to slide. Once it is past
   * the limit it stays there, so later slides get no comments.
   */
  readonly #budget: TextBudget = { text: 0 };

  constructor(
    stream: Uint8Array,
    user: Uint8Array | undefined,
    pictures: Uint8Array | undefined,
    properties: Uint8Array | undefined,
  ) {
    this.#parts = new PartsByNumber(stream, user);
    const document = this.#parts.get(this.#parts.document);
    if (document?.type !== RT.document) throw new PptReadError('damaged', 'The presentation is gone');
    this.#document = records(document.data);
    const environment = inside(this.#document, RT.environment);
    const usual = child(environment, RT.usualLanguage)?.data;
    const language = usual && tried(() => readLanguage(usual, 0).language);
    this.#looks = { fonts: fontNames(environment), ...(language && { language }) };
    this.#pictures = pictures;
    this.#properties = properties;
    // Must be set before `read` runs, since `#slideList` sends its texts through it. If the
    // numberings can't be read, the texts pass unchanged.
    this.#numbered = tried(() => slideNumberings(this.#document)) ?? ((_, texts) => texts);
  }

  read(): PptPresentation {
    const atom = child(this.#document, RT.documentAtom)?.data ?? new Uint8Array();
    // With `||` instead of `??`, a length of 0 gives way to the usual one just as a missing length
    // does. Without sizes, slides are 5760 by 4320 and notes pages 4320 by 5760.
    const length = (at: number, usual: number) => emuOf(tried(() => u32(atom, at)) || usual);
    const masters = this.#slideList(lists.masters).flatMap(entry => tried(() => this.#master(entry)) ?? []);
    // The document's atom names this master directly by its part number, not through a list, so it
    // gets the id 0 and no texts from a list.
    const notesMaster = tried(() => {
      const record = this.#parts.get(u32(atom, 24));
      return record && this.#masterOf(record, 0);
    });
    // By id rather than by place, since a slide names its notes by id. Of two entries with the
    // same id the later one counts.
    const notes = new Map(this.#slideList(lists.notes).map(entry => [entry.slideId, entry]));
    const slides = this.#slideList(lists.slides).flatMap(
      entry => tried(() => this.#slide(entry, notes)) ?? [],
    );
    if (masters.length === 0 && slides.length === 0) {
      throw new PptReadError('damaged', 'The presentation has no slides');
    }
    const other = inside(this.#document, RT.environment).find(({ type }) => type === RT.masterStyle);
    const otherStyle = other && readMasterStyle(other, this.#looks);
    const pictures = new ArtPictures();
    const store = this.#drawingGroup().find(({ type }) => type === ART.pictureStore)?.body;
    return {
      ...this.#looks,
      size: { cx: length(0, 5760), cy: length(4, 4320) },
      notesSize: { cx: length(8, 4320), cy: length(12, 5760) },
      firstNumber: tried(() => u16(atom, 32)) ?? 1,
      hasBareTitles: tried(() => u8(atom, 37)) === 1,
      hasMacros: this.#hasMacros(),
      clips: inside(this.#document, RT.externalObjects).filter(({ type }) => clipTypes.has(type)).length,
      slides,
      masters,
      links: readLinks(this.#document, this.#properties),
      picture: pictureStore(store ?? new Uint8Array(), this.#pictures, pictures),
      bulletPictures: tried(() => bulletPictures(this.#document, pictures)) ?? new Map(),
      objects: readObjects(this.#document, this.#parts, data => pictures.inflated(data)),
      ...(notesMaster && { notesMaster }),
      ...(otherStyle && { otherStyle }),
    };
  }

  #hasMacros(): boolean {
    const atom = child(inside(inside(this.#document, RT.documentInfo), RT.macros), RT.macrosAtom)?.data;
    return atom !== undefined && tried(() => u32(atom, 4)) === 1;
  }

  #drawingGroup() {
    const group = child(this.#document, RT.drawingGroup);
    return group ? insideArt(artRecords(group.data), ART.drawingGroup) : [];
  }

  /**
   * The list is flat: a `slidePersist` record opens an entry, and the records after it, up to the
   * next one, are its texts. So persist, a, b, persist, c gives two entries, with a and b in the
   * first and c in the second. Records before the first entry are dropped.
   */
  #slideList(instance: number): readonly SlideListEntry[] {
    const entries: { persistId: number; slideId: number; held: PptRecord[] }[] = [];
    for (const record of inside(this.#document, RT.listWithText, instance)) {
      if (record.type !== RT.slidePersist) entries.at(-1)?.held.push(record);
      else if (record.data.length >= 16) {
        entries.push({ persistId: u32(record.data, 0), slideId: u32(record.data, 12), held: [] });
      }
    }
    return entries.map(({ persistId, slideId, held }) => ({
      persistId,
      slideId,
      texts: this.#numbered(slideId, rawTexts(held)),
    }));
  }

  /**
   * Reads what masters, slides and notes pages have in common. The parsed records stay in the
   * result, so that the callers can look up their own atoms in them.
   */
  #page(record: PptRecord, texts: readonly RawText[], id: number): PptPage {
    const list = records(record.data);
    const scheme = list.filter(({ type, instance }) => type === RT.colorScheme && instance === 1).at(-1);
    const name = stringOf(child(list, RT.cString, 3));
    return {
      id,
      records: list,
      ...readPptDrawing(list, { ...this.#looks, texts }),
      ...(scheme && { scheme: colorScheme(scheme.data) }),
      ...(name && { name }),
    };
  }

  #master({ persistId, slideId, texts }: SlideListEntry): PptMaster {
    const record = this.#parts.get(persistId);
    if (!record) throw new Error('A master is gone');
    return this.#masterOf(record, slideId, texts);
  }

  /**
   * Serves the listed masters and the notes master. The instance of a style record is the kind of
   * text, and it ties the style to the bullets that newer programs add: bullets with instance 1
   * change only the style with instance 1.
   */
  #masterOf(record: PptRecord, id: number, texts: readonly RawText[] = []): PptMaster {
    const page = this.#page(record, texts, id);
    const added = addedBy(page.records, '___PPT9').filter(({ type }) => type === RT.addedStyle);
    const styles = new Map(
      page.records.flatMap(each => {
        const style = each.type === RT.masterStyle ? readMasterStyle(each, this.#looks) : undefined;
        const bullets = added.find(({ instance }) => instance === each.instance);
        return style ? [[each.instance, bullets ? withBullets(style, bullets) : style] as const] : [];
      }),
    );
    const atom = child(page.records, RT.slideAtom)?.data;
    // Only a title master is kept as a slide record and names another master; 0 stands for none
    // and is left out.
    const masterId = record.type === RT.slide && atom ? u32(atom, 12) : 0;
    return { ...page, styles, ...(masterId !== 0 && { masterId }) };
  }

  #slide(
    { persistId, slideId, texts }: SlideListEntry,
    notes: ReadonlyMap<number, SlideListEntry>,
  ): PptSlide {
    const record = this.#parts.get(persistId);
    if (!record) throw new Error('A slide is gone');
    const page = this.#page(record, texts, slideId);
    // A slide without an atom reads as zeros: arrangement 0 and no flags set. The 24 bytes cover
    // the last field read, which ends at byte 22.
    const atom = child(page.records, RT.slideAtom)?.data ?? new Uint8Array(24);
    // Three bits are used: flags of 5, which is 1 + 4, show the master's objects and follow its
    // background, but not its scheme.
    const flags = u16(atom, 20);
    const show = child(page.records, RT.slideShowInfo)?.data;
    const own = child(page.records, RT.headersFooters);
    // The slide's own record replaces the document's as a whole; the two aren't merged. The
    // document's record with instance 3 is for slides, the one with 4 for notes pages.
    const footers = headersFooters(own ?? child(this.#document, RT.headersFooters, 3));
    // Errors in the notes cost only the notes, not the slide. An id that isn't in the notes list
    // gives none.
    const notesPage = tried(() => this.#notes(notes.get(u32(atom, 16))));
    return {
      ...page,
      arrangement: u32(atom, 0),
      masterId: u32(atom, 12),
      showsMasterObjects: (flags & 1) !== 0,
      followsMasterScheme: (flags & 2) !== 0,
      followsMasterBackground: (flags & 4) !== 0,
      isHidden: show !== undefined && (tried(() => u8(show, 10) & 4) ?? 0) !== 0,
      comments: tried(() => readComments(page.records, this.#budget)) ?? [],
      ...(footers && { footers }),
      ...(notesPage && { notes: notesPage }),
    };
  }

  #notes(entry: SlideListEntry | undefined): PptNotes | undefined {
    const record = entry && this.#parts.get(entry.persistId);
    if (!record) return undefined;
    const page = this.#page(record, entry.texts, entry.slideId);
    const own = child(page.records, RT.headersFooters);
    const footers = headersFooters(own ?? child(this.#document, RT.headersFooters, 4));
    return { ...page, ...(footers && { footers }) };
  }
}

/**
 * Levels are matched by their place. Where both sides have one, the added bullet's fields win and
 * the other bullet fields stay; a level missing on either side remains as it was. The given style
 * isn't changed: a new one is returned.
 */
function withBullets(style: MasterStyle, added: PptRecord): MasterStyle {
  const bullets = readLevelBullets(added);
  return style.map((level, index) => {
    const bullet = bullets[index];
    return level && bullet
      ? { ...level, para: { ...level.para, bullet: { ...level.para.bullet, ...bullet } } }
      : level;
  });
}

/**
 * A font's instance is its index, since texts refer to fonts by number, so the order of the
 * records doesn't matter. Skipped numbers stay as gaps, which `map` passes over.
 */
function fontNames(environment: readonly PptRecord[]): readonly string[] {
  const names: string[] = [];
  for (const { type, instance, data } of inside(environment, RT.fonts)) {
    if (type === RT.font) names[instance] = stringOf({ type, instance, at: 0, data: data.subarray(0, 64) });
  }
  // Cuts at the first zero: "Arial", a zero and leftover letters give "Arial". The `s` flag lets
  // the rest go even across line breaks.
  return names.map(name => name.replace(/\0.*$/s, ''));
}

/**
 * A color takes four bytes, of which the first three count: the color at index 2 starts at byte 8,
 * and the bytes 255, 128, 0 there give FF8000.
 */
const colorScheme = (data: Uint8Array): ColorScheme =>
  Array.from({ length: 8 }, (_, index) =>
    Buffer.from(stretch(data, index * 4, 3))
      .toString('hex')
      .toUpperCase(),
  );

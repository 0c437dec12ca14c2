// A slide, layout, master or notes page while it is written: what it shows and leads to, and the numbers of its shapes.
import type { FormatColor } from '#legacy/art/colors.ts';
import type { ArtPicture } from '#legacy/art/pictures.ts';
import type { PptPresentation } from '#legacy/presentation/read/deck.ts';
import { child, type PptRecord, RT, records } from '#legacy/presentation/read/records.ts';
import { type LevelLook, schemeSlots } from '#legacy/presentation/read/text-looks.ts';
import { tried, u8, u32 } from '#legacy/shared/bytes.ts';
import type { EmbeddedFile, OldObject } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import { PartRelations } from '#legacy/shared/part-relations.ts';
import type { AnimatedShape } from './animations.ts';
import { levelsXml, type TextWriting } from './text-markup.ts';
import { isVariantOf, type TextStyles } from './text-styles.ts';

/** What all parts of the new presentation share. */
export interface DeckWriting {
  readonly deck: PptPresentation;
  /** The name of the part that holds a picture. */
  readonly media: (picture: ArtPicture) => string;
  /** The part that holds an object's file; nothing for a damaged one. */
  readonly embedded: (object: OldObject) => EmbeddedFile | undefined;
  readonly fieldId: () => string;
  readonly leftOut: LeftOut;
}

export const slideName = (index: number): string => `ppt/slides/slide${index + 1}.xml`;

const jumps = [
  undefined,
  'nextslide',
  'previousslide',
  'firstslide',
  'lastslide',
  'lastslideviewed',
  'endshow',
];
const action = { jump: 3, link: 4 } as const;
const toSlide = 7;
const toPresentation = 9;

/** These placeholders have the same numbers on all slides; those of texts count from 1 and leave them out. */
const fixedIndexes: Readonly<Record<string, number>> = { dt: 10, ftr: 11, sldNum: 12 };

export class PagePart {
  readonly relations = new PartRelations();
  readonly shared: DeckWriting;
  readonly styles: TextStyles;
  readonly text: TextWriting;
  readonly animated: AnimatedShape[] = [];
  #lastId = 1;
  #lastIndex = 0;
  readonly #ids = new Map<number, number>();
  readonly #taken = new Set<number>();

  /** Kinds of text for which the page's layout has styles. */
  readonly #layoutKinds: readonly number[];

  constructor(shared: DeckWriting, styles: TextStyles, layoutKinds: readonly number[] = []) {
    this.shared = shared;
    this.styles = styles;
    this.#layoutKinds = layoutKinds;
    this.text = {
      styleOf: kind => styles.of(kind),
      fieldId: shared.fieldId,
      click: record => this.click(record),
      bulletPicture: number => {
        const found = shared.deck.bulletPictures.get(number);
        return found && this.relations.part('image', shared.media(found));
      },
    };
  }

  /** The levels of a list style, as `levelsXml` gives them. */
  levels(levels: readonly LevelLook[], whole = levels): string {
    return levelsXml(levels, whole, this.text.bulletPicture);
  }

  /** Whether the layout says of a text's kind something that isn't meant for it. */
  isOverlaid(kind: number): boolean {
    return this.#layoutKinds.some(each => isVariantOf(each, kind) && this.styles.ownOf(each) !== undefined);
  }

  nextId(): number {
    return ++this.#lastId;
  }

  /** The new number of an object of the old drawing: connectors name objects that are written after them. */
  idOf(old: number): number {
    const id = this.#ids.get(old) ?? this.nextId();
    this.#ids.set(old, id);
    return id;
  }

  /** For the object that is being written. Of damaged files, two may have had the same number. */
  takeId(old: number): number {
    const id = this.idOf(old);
    if (this.#taken.has(id)) return this.nextId();
    this.#taken.add(id);
    return id;
  }

  indexOf(type: string): number {
    const fixed = fixedIndexes[type];
    if (fixed !== undefined) return fixed;
    this.#lastIndex = this.#lastIndex === 9 ? 13 : this.#lastIndex + 1;
    return this.#lastIndex;
  }

  /** The id of the relationship to a picture of the file; nothing when it can't be read. */
  readonly picture = (number: number): string | undefined => {
    const found = number > 0 ? this.shared.deck.picture(number) : undefined;
    return found && this.relations.part('image', this.shared.media(found));
  };

  /** Attributes by which a slide names the object behind a picture; nothing where its file is gone. */
  object(number: number): string | undefined {
    const object = this.shared.deck.objects.get(number);
    const file = object && this.shared.embedded(object);
    if (!file) return undefined;
    return attributes({
      showAsIcon: object.isIcon,
      'r:id': this.relations.part(file.kind, file.part),
      progId: file.program ? attributeText(file.program) : undefined,
    });
  }

  /** Colors of drawn objects that name the scheme follow the theme. */
  readonly color: FormatColor = value => {
    const slot = schemeSlots[value & 0xff];
    return slot && `theme:${slot}`;
  };

  /** What a click does, as the element of a text or shape; nothing for what presentations of today don't do. */
  click(record: PptRecord): string {
    return tried(() => this.#click(record)) ?? '';
  }

  #click(record: PptRecord): string {
    const atom = child(records(record.data), RT.interactionAtom)?.data;
    if (!atom || record.instance !== 0) return '';
    const [kind, jump, linkKind] = [u8(atom, 8), u8(atom, 10), u8(atom, 12)];
    const element = (id: string, act?: string) => `<a:hlinkClick${attributes({ 'r:id': id, action: act })}/>`;
    if (kind === action.jump && jumps[jump]) {
      return element('', `ppaction://hlinkshowjump?jump=${jumps[jump]}`);
    }
    const link = this.shared.deck.links.get(u32(atom, 4));
    if (kind !== action.link || !link) return '';
    if (linkKind === toSlide || (!link.address && link.location)) {
      const id = Number(link.location.split(',')[0]);
      const index = this.shared.deck.slides.findIndex(slide => slide.id === id);
      return index < 0
        ? ''
        : element(this.relations.part('slide', slideName(index)), 'ppaction://hlinksldjump');
    }
    if (!link.address) return '';
    // In another presentation the place is a number that only old programs know, and behind a tab they noted its text.
    const [place] = linkKind === toPresentation ? [] : link.location.split('\t');
    return element(this.relations.outside('hyperlink', link.address + (place ? `#${place}` : '')));
  }
}

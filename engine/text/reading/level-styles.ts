// The look of text on each outline level, handed down from the deck's defaults over master and layout to a shape.
import { child, type XmlNode } from '#core/xml/node.ts';
import type { CharacterLook, LevelStyle } from '#drawing/model/text.ts';
import { charactersOver, readCharacters } from './characters.ts';
import { type ParagraphStyle, paragraphLook, paragraphOver, readParagraph } from './paragraphs.ts';
import type { TextSurroundings } from './text-surroundings.ts';

/** Outline levels of DrawingML text, counted from 0. */
const levelCount = 9;

export interface TextLevel {
  readonly paragraph: ParagraphStyle;
  readonly characters: CharacterLook;
}

/** What a list style is laid over. */
export interface LevelSource {
  level(index: number): TextLevel;
}

/** One look of characters laid over every level, such as the font that a shape's style names. */
export class LookOverLevels implements LevelSource {
  readonly #look: CharacterLook;
  readonly #below: LevelSource | undefined;

  constructor(look: CharacterLook, below?: LevelSource) {
    this.#look = look;
    this.#below = below;
  }

  level(index: number): TextLevel {
    const below = this.#below?.level(index) ?? { characters: {}, paragraph: {} };
    return { ...below, characters: charactersOver(this.#look, below.characters) };
  }
}

/** One list style over those that it inherits from. Each level is worked out once, when it is first asked for. */
export class LevelStyles implements LevelSource {
  readonly #below: LevelSource | undefined;
  readonly #list: XmlNode | undefined;
  readonly #context: TextSurroundings;
  readonly #levels: TextLevel[] = [];

  /** `list` is a `lstStyle`, `titleStyle` or the like; `context` is that of the part where it stands. */
  constructor(below: LevelSource | undefined, list: XmlNode | undefined, context: TextSurroundings) {
    this.#below = below;
    this.#list = list;
    this.#context = context;
  }

  level(index: number): TextLevel {
    const at = Math.min(Math.max(index, 0), levelCount - 1);
    return (this.#levels[at] ??= this.#read(at));
  }

  #read(index: number): TextLevel {
    const below = this.#below?.level(index) ?? { paragraph: {}, characters: {} };
    // No program applies the list's `defPPr`.
    return this.#over(child(this.#list, `lvl${index + 1}pPr`), below);
  }

  #over(properties: XmlNode | undefined, below: TextLevel): TextLevel {
    if (properties === undefined) return below;
    const characters = readCharacters(child(properties, 'defRPr'), this.#context);
    return {
      paragraph: paragraphOver(readParagraph(properties, this.#context), below.paragraph),
      characters: charactersOver(characters, below.characters),
    };
  }

  /** All nine levels as records carry them. */
  records(): LevelStyle[] {
    return Array.from({ length: levelCount }, (_, level) => ({
      ...this.level(level).characters,
      ...paragraphLook(this.level(level).paragraph, this.#context),
      level,
    }));
  }
}

// What styles make of paragraphs and runs: their chains resolved over the document's defaults, each answer made
// once and shared, so that text with the same look shares its font and paragraph records.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { contentKey } from '#docx/read/again/node-keys.ts';
import type { FontFallbacks, WordFont } from '#docx/read/fonts/word-font.ts';
import { valOf } from '#docx/read/markup.ts';
import type { ParagraphList } from '#docx/read/numbering/paragraph-list.ts';
import { parseDropCap, parseTextFrame } from '#docx/read/paragraphs/drop-cap.ts';
import { applyParagraphProperties, plainParagraph, styleIdOf } from './paragraph-properties.ts';
import { applyRunProperties, applyStyleProperties } from './run-properties.ts';
import type { WordTheme } from './theme.ts';

/** What paragraphs start from: the document's defaults, or a table style's formats over them. */
export interface ParagraphBases {
  readonly paragraph: ParagraphStyle;
  readonly font: WordFont;
}

export interface ResolvedParagraph {
  readonly style: ParagraphStyle;
  /** The font of its text where a run says nothing else. */
  readonly font: WordFont;
}

export interface StyleLink {
  readonly id: string;
  readonly node: XmlNode;
  readonly props: XmlNode | undefined;
}

type StyleType = 'paragraph' | 'character' | 'table';

const plainFont: WordFont = { family: 'Times New Roman', size: 10, color: '#000000', automaticColor: true };

export class StyleResolver {
  readonly root: XmlNode | undefined;
  readonly theme: WordTheme;
  readonly withFontFallbacks: FontFallbacks;
  /** The document's defaults. */
  readonly bases: ParagraphBases;
  readonly defaultParagraphStyle: string | undefined;
  readonly defaultTableStyle: string | undefined;
  /** Ids that were asked for and don't exist. */
  readonly missing = new Set<string>();
  readonly #styles = new Map<string, XmlNode>();
  readonly #chains = new Map<string, readonly StyleLink[]>();
  readonly #paragraphs = new WeakMap<ParagraphBases, Map<string, ResolvedParagraph>>();
  readonly #runs = new WeakMap<WordFont, Map<string, WordFont>>();
  readonly #tables = new Map<string, ParagraphBases>();
  readonly #ids = new WeakMap<XmlNode, number>();
  #nextId = 0;

  constructor(root: XmlNode | undefined, theme: WordTheme, withFontFallbacks: FontFallbacks) {
    this.root = root;
    this.theme = theme;
    this.withFontFallbacks = withFontFallbacks;
    for (const style of children(root, 'style')) {
      const id = `${typeOf(style)} ${attr(style, 'styleId')}`;
      if (!this.#styles.has(id)) this.#styles.set(id, style);
    }
    this.defaultParagraphStyle = this.#defaultOf('paragraph');
    this.defaultTableStyle = this.#defaultOf('table');
    const defaults = child(root, 'docDefaults');
    const props = (kind: string) => child(child(defaults, `${kind}Default`), kind);
    this.bases = {
      paragraph: applyParagraphProperties(plainParagraph, props('pPr'), theme),
      font: applyRunProperties(plainFont, props('rPr'), theme),
    };
  }

  #defaultOf(type: StyleType): string | undefined {
    const isDefault = (style: XmlNode) => ['1', 'true', 'on'].includes(attr(style, 'default'));
    const found = children(this.root, 'style').find(style => typeOf(style) === type && isDefault(style));
    return found && attr(found, 'styleId');
  }

  style(id: string, type: StyleType): XmlNode | undefined {
    return this.#styles.get(`${type} ${id}`);
  }

  /** A style and those it is based on, the most basic first; a circle ends at the repeated style. */
  chain(id: string | undefined, type: StyleType): readonly StyleLink[] {
    const key = `${type} ${id ?? ''}`;
    let found = this.#chains.get(key);
    if (found === undefined) {
      const links: StyleLink[] = [];
      const seen = new Set<string>();
      for (let at = id; at !== undefined && !seen.has(at); ) {
        seen.add(at);
        const node = this.style(at, type);
        if (node === undefined) {
          this.missing.add(at);
          break;
        }
        links.unshift({ id: at, node, props: child(node, 'pPr') });
        at = valOf(node, 'basedOn');
      }
      this.#chains.set(key, (found = links));
    }
    return found;
  }

  /** The paragraph style in force: the one that is named and exists, else the default one. */
  paragraphStyleId(props: XmlNode | undefined): string | undefined {
    const named = styleIdOf(props);
    if (named === undefined) return this.defaultParagraphStyle;
    if (this.style(named, 'paragraph')) return named;
    this.missing.add(named);
    return this.defaultParagraphStyle;
  }

  /**
   * A paragraph's properties and font. `level` is its list level's definition, whose indents come right before the
   * properties that put the paragraph into the list.
   */
  paragraph(
    bases: ParagraphBases,
    props: XmlNode | undefined,
    list?: ParagraphList,
    level?: XmlNode,
  ): ResolvedParagraph {
    const styleId = this.paragraphStyleId(props);
    let key = `${styleId ?? ''}\n${level === undefined ? '' : `${list?.numberingStyleId ?? ''} ${this.#idOf(level)}`}\n`;
    for (const each of props?.children ?? []) if (!BESIDE.has(each.name)) key += contentKey(each);
    let known = this.#paragraphs.get(bases);
    if (known === undefined) this.#paragraphs.set(bases, (known = new Map()));
    let found = known.get(key);
    if (found === undefined) {
      known.set(key, (found = this.#resolveParagraph(bases, styleId, props, list, level)));
    }
    return found;
  }

  #idOf(node: XmlNode): number {
    let id = this.#ids.get(node);
    if (id === undefined) this.#ids.set(node, (id = this.#nextId++));
    return id;
  }

  #resolveParagraph(
    bases: ParagraphBases,
    styleId: string | undefined,
    own: XmlNode | undefined,
    list: ParagraphList | undefined,
    level: XmlNode | undefined,
  ): ResolvedParagraph {
    const chain = this.chain(styleId, 'paragraph');
    const levelProps = child(level, 'pPr');
    let style = bases.paragraph;
    for (const { id, props } of chain) {
      if (list?.numberingStyleId === id) style = applyParagraphProperties(style, levelProps, this.theme);
      style = applyParagraphProperties(style, props, this.theme);
    }
    if (list && list.numberingStyleId === undefined) {
      style = applyParagraphProperties(style, levelProps, this.theme);
    }
    style = applyParagraphProperties(style, own, this.theme);
    const styleFrame = chain.findLast(each => child(each.props, 'framePr'));
    const frameNode = child(styleFrame?.props, 'framePr');
    const dropCap = parseDropCap(own, frameNode);
    const frame = parseTextFrame(own, frameNode);
    return {
      style: {
        ...style,
        ...(styleId !== undefined && { styleId }),
        ...(dropCap && { dropCap }),
        ...(frame && { frame }),
      },
      font: applyStyleProperties(
        bases.font,
        chain.map(each => child(each.node, 'rPr')),
        this.theme,
        this.bases.font,
      ),
    };
  }

  /** A run's font: its character style and its own properties over the paragraph's font. */
  run(base: WordFont, props: XmlNode | undefined): WordFont {
    if (props === undefined || props.children.length === 0) return base;
    let known = this.#runs.get(base);
    if (known === undefined) this.#runs.set(base, (known = new Map()));
    let key = '';
    for (const each of props.children) if (!BESIDE.has(each.name)) key += contentKey(each);
    let found = known.get(key);
    if (found === undefined) {
      const chain = this.chain(valOf(props, 'rStyle'), 'character').map(each => child(each.node, 'rPr'));
      const styled = applyStyleProperties(base, chain, this.theme, this.bases.font);
      known.set(key, (found = applyRunProperties(styled, props, this.theme)));
    }
    return found;
  }

  /** A label's font: a list level's properties over the paragraph mark's font. */
  labelFont(base: WordFont, props: readonly (XmlNode | undefined)[]): WordFont {
    return props.reduce<WordFont>((font, each) => this.run(font, each), base);
  }

  /**
   * What a stack of table style formats (each with `pPr` and `rPr`, in the order they apply) gives the paragraphs of
   * a cell; cells with the same stack share the record.
   */
  tableBases(formats: readonly XmlNode[]): ParagraphBases {
    if (formats.length === 0) return this.bases;
    const key = formats.map(format => this.#idOf(format)).join(' ');
    let found = this.#tables.get(key);
    if (found === undefined) {
      found = formats.reduce<ParagraphBases>(
        (bases, format) => ({
          paragraph: applyParagraphProperties(bases.paragraph, child(format, 'pPr'), this.theme),
          font: applyRunProperties(bases.font, child(format, 'rPr'), this.theme),
        }),
        this.bases,
      );
      this.#tables.set(key, found);
    }
    return found;
  }
}

/** Children of `pPr` and `rPr` that don't change what the others make of a paragraph or run. */
const BESIDE = new Set([
  '#text',
  'rPr',
  'sectPr',
  'pPrChange',
  'rPrChange',
  'ins',
  'del',
  'moveFrom',
  'moveTo',
]);

function typeOf(style: XmlNode): string {
  return attr(style, 'type', 'paragraph');
}

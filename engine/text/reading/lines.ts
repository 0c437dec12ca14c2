// Reads the paragraphs of a text body with their runs.
import {
  attrIfAny,
  child,
  children,
  descendants,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { formatAutoNumber, ListCounter } from '#drawing/text/auto-number.ts';
import { charactersOver, ownCharacters, readCharacters } from './characters.ts';
import { equationMarkup, equationText, holdsEquation } from './equation-markup.ts';
import type { LevelStyles, TextLevel } from './level-styles.ts';
import {
  ownParagraph,
  type ParagraphStyle,
  paragraphLook,
  paragraphOver,
  readParagraph,
} from './paragraphs.ts';
import type { TextSurroundings } from './text-surroundings.ts';

/** The character that stands for a line break inside a paragraph. */
const lineBreak = '\v';

/** The paragraphs of a text body. `styles` is what they look like unless they say otherwise. */
export function readTextLines(
  body: XmlNode,
  styles: LevelStyles,
  context: TextSurroundings,
): SlideTextLine[] {
  const counter = new ListCounter();
  const levelMargins = Array.from(
    { length: 9 },
    (_, level) => styles.level(level).paragraph.plain?.marginLeftPt ?? 0,
  );
  return children(body, 'p').map(paragraph => {
    const line = readLine(paragraph, styles, context);
    const inherited = { ...line.inherited, levelMarginsPt: levelMargins };
    return { ...line, ...countedBullet(line, counter), inherited };
  });
}

function readLine(paragraph: XmlNode, styles: LevelStyles, context: TextSurroundings): SlideTextLine {
  const properties = child(paragraph, 'pPr');
  const level = Math.min(8, Math.max(0, numberAttr(properties, 'lvl', 0)));
  const inherited = styles.level(level);
  const own = readParagraph(properties, context);
  const ownDefaults = child(properties, 'defRPr');
  const defaults = ownDefaults
    ? charactersOver(readCharacters(ownDefaults, context), inherited.characters)
    : inherited.characters;
  const runs = readRuns(paragraph, defaults, context);
  const mark = child(paragraph, 'endParaRPr');
  // An equation lends its look to no text.
  const like = runs.find(run => !run.equation && run.text !== lineBreak) ?? runs.find(run => !run.equation);
  const look: RunLook = like ? lookOf(like) : charactersOver(readCharacters(mark, context), defaults);
  const stated = { ...look.own, ...ownParagraph(own) };
  return {
    ...look,
    ...paragraphLook(withRoomForBullet(own, paragraphOver(own, inherited.paragraph)), context),
    ...(Object.keys(stated).length > 0 && { own: stated }),
    inherited: { ...inheritedAlign(inherited), characters: defaults },
    ...sharedLink(runs),
    ...(mark === undefined && { paragraphMarkAbsent: true }),
    text: runs.map(run => run.text).join(''),
    level,
    runs,
  };
}

/** A Wingdings bullet that was only inherited doesn't show where the paragraph leaves it no room. */
function withRoomForBullet(own: ParagraphStyle, style: ParagraphStyle): ParagraphStyle {
  const { bullet, bulletFont, bulletSize, plain } = style;
  const isInherited = own.bullet === undefined && bullet?.kind === 'char';
  const hasRoom =
    (plain?.marginLeftPt ?? 0) > 0.75 || (plain?.indentPt ?? 0) < -0.75 || bulletSize !== undefined;
  if (!isInherited || hasRoom || bulletFont?.toLowerCase() !== 'wingdings') return style;
  return { ...style, bullet: { kind: 'none' } };
}

type RunLook = CharacterLook & Pick<SlideTextRun, 'own'>;

/** A run without what belongs to that run alone. */
function lookOf(run: SlideTextRun): RunLook {
  const {
    text: _text,
    hyperlink: _link,
    hyperlinkColor: _linkColor,
    hoverHyperlink: _hover,
    fieldType: _field,
    equation: _equation,
    _sourceRunIndex,
    ...look
  } = run;
  return look;
}

/** The link of a paragraph all of whose runs lead to the same place. */
function sharedLink(runs: readonly SlideTextRun[]): Pick<SlideTextLine, 'hyperlink' | 'hyperlinkColor'> {
  const [first, ...others] = runs.filter(run => run.text !== lineBreak);
  if (first?.hyperlink === undefined) return {};
  const key = JSON.stringify(first.hyperlink);
  if (others.some(run => JSON.stringify(run.hyperlink) !== key)) return {};
  return {
    hyperlink: first.hyperlink,
    ...(first.hyperlinkColor && { hyperlinkColor: first.hyperlinkColor }),
  };
}

function inheritedAlign({ paragraph }: TextLevel): SlideTextLine['inherited'] {
  const align = paragraph.plain?.align;
  return align === undefined ? {} : { align };
}

/** The paragraph's number as it is shown; an empty paragraph shows none and doesn't count. */
function countedBullet(line: SlideTextLine, counter: ListCounter): Pick<SlideTextLine, 'bulletNumberText'> {
  if (line.text === '') return {};
  if (line.bulletNumberingFormat === undefined) {
    counter.skip(line.level);
    return {};
  }
  const value = counter.next(line.level, line.bulletNumberingFormat, line.bulletNumberingStartAt);
  return { bulletNumberText: formatAutoNumber(line.bulletNumberingFormat, value) };
}

/** Whether a line break is a run of its own: only then is its line as high as its letters, and they are often small. */
export const isLineOfItsOwn = (before: string): boolean => before === '' || before.endsWith(lineBreak);

/** The runs of a paragraph. Line breaks behind text are part of its run. */
function readRuns(paragraph: XmlNode, defaults: CharacterLook, context: TextSurroundings): SlideTextRun[] {
  const runs: SlideTextRun[] = [];
  let before = '';
  let stored = 0;
  for (const node of paragraph.children) {
    if (node.name === 'br' && !isLineOfItsOwn(before)) {
      const last = runs.at(-1)!;
      runs[runs.length - 1] = { ...last, text: last.text + lineBreak };
      before = lineBreak;
      continue;
    }
    const run = readRun(node, defaults, context);
    if (run === undefined) continue;
    runs.push({ ...run, ...(['r', 'br'].includes(node.name) && { _sourceRunIndex: stored++ }) });
    before = run.text || before;
  }
  return runs;
}

function readRun(
  node: XmlNode,
  defaults: CharacterLook,
  context: TextSurroundings,
): SlideTextRun | undefined {
  if (node.name === 'm') {
    const letters = descendants(node, 'rPr').find(each => attrIfAny(each, 'lang') ?? attrIfAny(each, 'sz'));
    return {
      ...charactersOver(readCharacters(letters, context), defaults),
      fontName: 'Cambria Math',
      italic: true,
      ...(holdsEquation(node) && { equation: equationMarkup(node) }),
      // Where the equation can't be drawn, its text stands in its place.
      text: holdsEquation(node) ? equationText(node) : textContent(node),
    };
  }
  if (node.name !== 'r' && node.name !== 'fld' && node.name !== 'br') return undefined;
  const properties = child(node, 'rPr');
  const text = node.name === 'br' ? lineBreak : textContent(child(node, 't'));
  const own = ownCharacters(properties);
  return {
    ...charactersOver(readCharacters(properties, context), defaults),
    ...(own && { own }),
    ...context.links?.(properties, context.path),
    ...(node.name === 'fld' && { fieldType: attrIfAny(node, 'type') ?? '' }),
    text,
  };
}

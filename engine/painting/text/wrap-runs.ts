// Breaks the runs of one paragraph of a drawing into lines.
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface TextPiece {
  readonly text: string;
  readonly font: SceneFont;
  /** Points by which the piece stands above its line. */
  readonly raise?: number;
}

export interface PlacedPiece extends TextPiece {
  readonly x: number;
  readonly width: number;
}

export interface WrappedLine {
  readonly pieces: readonly PlacedPiece[];
  /** Without the blanks at the end. */
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
  /** The paragraph goes on behind a line break, or ends here: such a line isn't justified. */
  readonly isLast: boolean;
}

const ideographs = '\u3000-\u9fff\uac00-\ud7af\uff00-\uffef';

/** A tab, a line break, one ideograph with its closing marks, or a word up to its hyphen, each with the blanks behind it. */
const tokens = new RegExp(
  `\\t|[\\v\\n]|[${ideographs}][、。，．！？）」』】]* *|[^ \\t\\v\\n${ideographs}-]+-* *|-+ *| +`,
  'gu',
);

interface Token extends TextPiece {
  readonly width: number;
  /** Width without blanks at its end, which may reach beyond the line. */
  readonly inked: number;
}

interface Limits {
  readonly first: number;
  readonly others: number;
  readonly tab: (x: number) => number;
}

/** `width` is where lines end; `indent` says where the first one and the others begin. */
export function wrapRuns(
  runs: readonly TextPiece[],
  width: number,
  { first, others, tab }: Limits,
  measure: TextMeasurer,
): WrappedLine[] {
  const lines: WrappedLine[] = [];
  let line: PlacedPiece[] = [];
  let x = first;
  let end = first;
  let font = runs[0]?.font;
  const close = (isLast: boolean) => {
    lines.push({ ...heightOf(line, font, measure), pieces: line, width: end, isLast });
    line = [];
    x = end = others;
  };
  for (const token of splitRuns(runs, measure)) {
    font = token.font;
    if (token.text === '\v' || token.text === '\n') {
      close(true);
      continue;
    }
    if (token.text === '\t') {
      x = end = tab(x);
      continue;
    }
    const begun = line.length > 0;
    if (begun && x + token.inked > width + 0.01) close(false);
    for (const part of x + token.inked > width + 0.01
      ? brokenWord(token, width - x, width - others, measure)
      : [token]) {
      if (line.length > 0 && x + part.inked > width + 0.01) close(false);
      line.push({
        text: part.text,
        font: part.font,
        x,
        width: part.width,
        ...(part.raise && { raise: part.raise }),
      });
      end = x + part.inked;
      x += part.width;
    }
  }
  if (line.length || lines.length === 0 || lines.at(-1)!.isLast) close(true);
  else lines[lines.length - 1] = { ...lines.at(-1)!, isLast: true };
  return lines.map(joined);
}

function* splitRuns(runs: readonly TextPiece[], measure: TextMeasurer): Generator<Token> {
  for (const run of runs) {
    for (const [text] of run.text.matchAll(tokens)) if (text) yield measured(run, text, measure);
  }
}

function measured(run: TextPiece, text: string, { measure }: TextMeasurer): Token {
  const inkedText = text.trimEnd();
  const width = measure(text, run.font);
  return { ...run, text, width, inked: inkedText === text ? width : measure(inkedText, run.font) };
}

/** A word that is wider than a line goes on in the next one, wherever its room ends. */
function brokenWord(word: Token, room: number, fullRoom: number, measure: TextMeasurer): Token[] {
  const parts: Token[] = [];
  let text = '';
  let left = room;
  for (const character of graphemeSegments(word.text)) {
    if (text && measure.measure((text + character).trimEnd(), word.font) > left) {
      parts.push(measured(word, text, measure));
      text = '';
      left = fullRoom;
    }
    text += character;
  }
  return [...parts, measured(word, text, measure)];
}

/** Neighbors of one font are drawn as one text, which keeps their kerning. */
function joined(line: WrappedLine): WrappedLine {
  const pieces: PlacedPiece[] = [];
  for (const piece of line.pieces) {
    const last = pieces.at(-1);
    const follows = last && Math.abs(last.x + last.width - piece.x) < 0.01;
    if (follows && last.font === piece.font && last.raise === piece.raise) {
      pieces[pieces.length - 1] = { ...last, text: last.text + piece.text, width: last.width + piece.width };
    } else pieces.push(piece);
  }
  return { ...line, pieces };
}

function heightOf(
  pieces: readonly TextPiece[],
  fallback: SceneFont | undefined,
  measure: TextMeasurer,
): { ascent: number; descent: number } {
  const fonts = pieces.length ? new Set(pieces.map(piece => piece.font)) : new Set(fallback && [fallback]);
  let [ascent, descent] = [0, 0];
  for (const font of fonts) {
    const metrics = measure.fontTableMetrics?.(font) ?? measure.fontMetrics(font);
    ascent = Math.max(ascent, metrics?.ascent ?? 0.8 * font.size);
    descent = Math.max(descent, metrics?.descent ?? 0.2 * font.size);
  }
  return { ascent, descent };
}

// How paragraphs look, in the markup of today.
import { type Frame, type Pap, sides } from '#legacy/word/read/properties/paragraph-properties.ts';
import type { Style } from '#legacy/word/read/styles.ts';
import { around, borderXml, listed, shadingXml, switched, valued } from './markup.ts';

/** Numbers of lists from here on stand for "no list any more", or for the numbering of Word 6. */
const LIST_LIMIT = 2047;

const verticalAnchors = ['margin', 'page', 'text'];
const horizontalAnchors = ['text', 'margin', 'page'];
const wraps = ['auto', 'notBeside', 'around', 'none', 'tight', 'through'];
const xAligns: Readonly<Record<number, string>> = {
  [-4]: 'center',
  [-8]: 'right',
  [-12]: 'inside',
  [-16]: 'outside',
};
const yAligns: Readonly<Record<number, string>> = {
  [-4]: 'top',
  [-8]: 'center',
  [-12]: 'bottom',
  [-16]: 'inside',
  [-20]: 'outside',
};

interface Place {
  readonly vAnchor: string | undefined;
  readonly hAnchor: string | undefined;
  readonly x: number | undefined;
  readonly xAlign: string | undefined;
  readonly y: number | undefined;
  readonly yAlign: string | undefined;
}

/** Where a paragraph or table with a place of its own lies; positive places are stored as one more. */
export function placeAttributes({
  anchors = 0,
  x = 0,
  y = 0,
}: {
  readonly anchors?: number | undefined;
  readonly x?: number | undefined;
  readonly y?: number | undefined;
}): Place {
  const [xAlign, yAlign] = [xAligns[x], yAligns[y]];
  const stored = (value: number) => (value > 0 ? value - 1 : value || undefined);
  return {
    vAnchor: verticalAnchors[(anchors >> 4) & 3],
    hAnchor: horizontalAnchors[(anchors >> 6) & 3],
    x: xAlign ? undefined : stored(x),
    xAlign,
    y: yAlign ? undefined : stored(y),
    yAlign,
  };
}

function frameXml(frame: Frame | undefined): string {
  if (!frame) return '';
  const { x, y, width, height = 0, anchors, wrap, dropCap = 0, gapX, gapY, isLocked } = frame;
  // Paragraphs may say for each of these that they have none.
  if (!x && !y && !width && !height && !dropCap && !anchors) return '';
  const drop = ['none', 'drop', 'margin'][dropCap & 7];
  return listed('framePr', {
    ...(dropCap !== 0 && { dropCap: drop, lines: (dropCap >> 3) & 31 }),
    ...(width && { w: width }),
    ...(height !== 0 && { h: height & 0x7fff, hRule: (height & 0x8000) !== 0 ? 'atLeast' : 'exact' }),
    hSpace: gapX,
    vSpace: gapY,
    wrap: wraps[wrap ?? 0],
    ...placeAttributes({ anchors, x, y }),
    ...(isLocked && { anchorLock: true }),
  });
}

function numberingXml({ ilfo, ilvl }: Pap): string {
  if (ilfo === undefined && ilvl === undefined) return '';
  const id = ilfo === undefined ? undefined : ilfo < LIST_LIMIT ? ilfo : 0;
  return around('numPr', valued('ilvl', id === 0 ? undefined : Math.min(ilvl ?? 0, 8)) + valued('numId', id));
}

function tabsXml({ tabs }: Pap): string {
  return around(
    'tabs',
    (tabs ?? []).map(({ val, leader, pos }) => listed('tab', { val, leader, pos })).join(''),
  );
}

/** What stands within `w:pPr`, without the style, the mark's look and what only the text's paragraphs have. */
export function paragraphLook(pap: Pap): string {
  const { firstLine, line } = pap;
  return [
    switched('keepNext', pap.keepNext),
    switched('keepLines', pap.keepLines),
    switched('pageBreakBefore', pap.pageBreakBefore),
    frameXml(pap.frame),
    switched('widowControl', pap.widowControl),
    numberingXml(pap),
    switched('suppressLineNumbers', pap.suppressLineNumbers),
    around('pBdr', sides.map(side => borderXml(side, pap.borders?.[side])).join('')),
    shadingXml(pap.shd),
    tabsXml(pap),
    switched('suppressAutoHyphens', pap.suppressAutoHyphens),
    switched('kinsoku', pap.kinsoku),
    switched('wordWrap', pap.wordWrap),
    switched('overflowPunct', pap.overflowPunct),
    switched('topLinePunct', pap.topLinePunct),
    switched('autoSpaceDE', pap.autoSpaceDE),
    switched('autoSpaceDN', pap.autoSpaceDN),
    switched('bidi', pap.bidi),
    switched('adjustRightInd', pap.adjustRightInd),
    switched('snapToGrid', pap.snapToGrid),
    listed('spacing', {
      before: pap.before,
      beforeLines: pap.beforeLines,
      beforeAutospacing: pap.beforeAuto,
      after: pap.after,
      afterLines: pap.afterLines,
      afterAutospacing: pap.afterAuto,
      line: line?.value,
      lineRule: line?.rule,
    }),
    listed('ind', {
      left: pap.left,
      right: pap.right,
      ...(firstLine !== undefined && (firstLine < 0 ? { hanging: -firstLine } : { firstLine })),
    }),
    switched('contextualSpacing', pap.contextualSpacing),
    switched('mirrorIndents', pap.mirrorIndents),
    valued('jc', pap.jc),
    valued('textAlignment', pap.textAlignment),
    pap.outlineLvl === undefined ? '' : valued('outlineLvl', Math.min(pap.outlineLvl, 9)),
  ].join('');
}

/**
 * The `w:pPr` of a paragraph, or an empty text when it has nothing. `markRPr` is how its mark looks; `sectPr` and
 * `change` come last.
 */
export function pPr(
  pap: Pap,
  styles: readonly (Style | undefined)[],
  markRPr = '',
  sectPr = '',
  change = '',
): string {
  const style = pap.istd === 0 ? undefined : styles[pap.istd];
  const named = style?.type === 1 ? valued('pStyle', style.id) : '';
  return around('pPr', named + paragraphLook(pap) + around('rPr', markRPr) + sectPr + change);
}

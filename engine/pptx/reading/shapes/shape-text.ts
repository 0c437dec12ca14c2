// Reads the text of a shape and what holds for the text as a whole.
import { attrIfAny, child, children, descendants, type XmlNode } from '#core/xml/node.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import type { PlaceholderSource } from '#pptx/reading/placeholders/placeholder-source.ts';
import { readTextBody, type TextBodyLook } from '#shapes/format/read-text-body.ts';
import type { LevelStyles } from '#text/reading/level-styles.ts';
import { readTextLines } from '#text/reading/lines.ts';

/**
 * The look of the text body joined with the fields taken from the text. The font and alignment
 * fields describe the first line only, see `wholeText`.
 */
export type TextFields = TextBodyLook &
  Pick<
    SlideShape,
    | 'textContent'
    | 'textLines'
    | 'textEditable'
    | 'fontName'
    | 'fontSizePt'
    | 'fontBold'
    | 'fontItalic'
    | 'fontUnderline'
    | 'fontColor'
    | 'themeFontKind'
    | 'textAlign'
    | 'autoField'
    | 'autoFieldLocale'
  >;

/** The text fields of a shape; one without a text body has none to edit. */
export function readText(
  shape: XmlNode,
  source: PlaceholderSource | undefined,
  styles: LevelStyles,
  context: PartContext,
): TextFields {
  const body = child(shape, 'txBody');
  // Collects the shape's own body properties first, then those of each layer below, nearest first.
  // Keep this order, as it carries which layer is closer to the shape.
  const bodies = [child(body, 'bodyPr')];
  for (let each = source?.below; each !== undefined; each = each.below) {
    bodies.push(child(child(each.node, 'txBody'), 'bodyPr'));
  }
  const look = readTextBody(
    bodies.filter(each => each !== undefined),
    context,
  );
  // The look is read before this, so a placeholder without a text body still gets what the layers
  // below state.
  if (body === undefined) return { ...look, textContent: '', textEditable: false };
  const textLines = readTextLines(body, styles, context);
  // Lines are joined by newlines. A shape without locks counts as editable, since `every` holds
  // for an empty list; one lock with `noTextEdit` set is enough to deny it.
  return {
    ...look,
    textContent: textLines.map(line => line.text).join('\n'),
    textLines,
    textEditable: descendants(child(shape, 'nvSpPr'), 'spLocks').every(
      lock => !['1', 'true'].includes(attrIfAny(lock, 'noTextEdit') ?? ''),
    ),
    ...wholeText(textLines[0]),
    ...readAutoField(body),
  };
}

/**
 * The first line stands for the whole text, even where later lines look different.
 */
function wholeText(first: SlideTextLine | undefined): Partial<TextFields> {
  if (first === undefined) return {};
  const fields: Record<string, unknown> = {
    fontName: first.fontName,
    fontSizePt: first.fontSize,
    fontBold: first.bold,
    fontItalic: first.italic,
    fontUnderline: first.underline,
    fontColor: first.color,
    themeFontKind: first.themeFontKind,
    textAlign: first.align,
  };
  // An undefined value would still overwrite an earlier field when the callers spread this result,
  // so such keys are removed.
  for (const key of Object.keys(fields)) if (fields[key] === undefined) delete fields[key];
  return fields;
}

/** A text that is nothing but one slide number or date; the page shows the current one. */
function readAutoField(body: XmlNode): Partial<TextFields> {
  const [paragraph, ...others] = children(body, 'p');
  if (paragraph === undefined || others.length > 0) return {};
  // Paragraph properties do not count as content, but a line break or a second run beside the
  // field does, and then the text is no automatic field.
  const content = paragraph.children.filter(each => ['r', 'br', 'fld'].includes(each.name));
  const field = content.length === 1 ? content[0] : undefined;
  // Lowercased before the test and also in the result: `datetimeFigureOut` passes and is returned
  // as `datetimefigureout`.
  const type = field?.name === 'fld' ? attrIfAny(field, 'type')?.toLowerCase() : undefined;
  if (type === undefined || !/^(slidenum|datetime\w*)$/.test(type)) return {};
  const locale = attrIfAny(child(field, 'rPr'), 'lang');
  return { autoField: type, ...(locale && { autoFieldLocale: locale }) };
}

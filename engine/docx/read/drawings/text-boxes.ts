// Text boxes of drawn shapes: stories of their own inside a paragraph's run.
import { identityOf } from '#core/lists/identity.ts';
import { rememberedPairs } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { textBoxStory } from '#docx/model/addresses.ts';
import type { DrawingTextBox } from '#docx/model/drawing.ts';
import { isLongText } from '#docx/read/again/long-cells.ts';
import { allSteps, type BlockContext, type ReaderState } from '#docx/read/reader-state.ts';
import { readLongText } from '#docx/read/stories/long-text.ts';
import { readStoryContent, storyContentOf } from '#docx/read/stories/read-story.ts';
import type { ParagraphBases } from '#docx/read/styles/style-resolver.ts';
import { readTextBend } from '#shapes/format/read-text-body.ts';
import { emuPerPoint } from '#types/units.ts';
import { pictureTheme } from './picture-theme.ts';
import { textBoxChain } from './placement/group-members.ts';
import { themedColor } from './shape-look.ts';

/**
 * Turns the text body of a drawn shape into a text box record and appends it to the list that the
 * reader state collects. The caller supplies the frame; the shape's body properties give margins,
 * anchor, direction and overflow, while the text is read as a story of its own under an address
 * numbered by the host. Older shapes take only this last step from here, so both kinds of box
 * share the numbering and the treatment of long text. Colors travel down in the block context: the
 * shape style's font color through the bases, a solid fill as the background.
 */
const isOn = (body: XmlNode | undefined, name: string) => /^(?:1|true|on)$/.test(attr(body, name));

/** What a text box needs of the paragraph that it stands in. */
export interface TextBoxHost {
  readonly state: ReaderState;
  readonly context: BlockContext;
  readonly nextBox: () => number;
}

/**
 * The left-out fields are filled in while the box is read. The frame is spread first into the
 * result, so what the shape's body properties say wins over a field of the same name.
 */
export type TextBoxFrame = Omit<DrawingTextBox, 'paragraphs' | 'blocks' | 'margin'>;

/** Also a box that only continues another's text has no content of its own. */
export const hasTextBox = (shape: XmlNode): boolean =>
  child(child(shape, 'txbx'), 'txbxContent') !== undefined || child(shape, 'linkedTxbx') !== undefined;

/** Reads a shape's text box and adds it to the document's. */
export function readTextBox(host: TextBoxHost, shape: XmlNode, frame: TextBoxFrame): DrawingTextBox {
  const { state, context } = host;
  const body = child(shape, 'bodyPr');
  // Insets are stored in EMU, 12700 to the point: the usual 91440 at the sides gives 7.2 points,
  // and 45720 at top and bottom gives 3.6.
  const inset = (name: string, usual: number) => numberAttr(body, name, usual) / emuPerPoint;
  const vertical = attr(body, 'vert', 'horz');
  const anchor = attr(body, 'anchor');
  const color = themedColor(child(child(shape, 'style'), 'fontRef'), pictureTheme(state.story.pkg));
  // Without a solid fill, the background around the paragraph still shows as the one behind the
  // text.
  const background = frame.paint?.fill?.type === 'solid' ? frame.paint.fill.color : context.background;
  const chain = textBoxChain(shape);
  const bend = readTextBend(child(body, 'prstTxWarp'));
  const box: DrawingTextBox = {
    ...frame,
    ...readBoxContent(host, child(child(shape, 'txbx'), 'txbxContent'), frame, {
      bases: coloredBases(state, color),
      ...(background && { background }),
    }),
    margin: {
      top: inset('tIns', 45720),
      right: inset('rIns', 91440),
      bottom: inset('bIns', 45720),
      left: inset('lIns', 91440),
    },
    ...(vertical !== 'horz' && { vertical }),
    anchor: anchor === 'ctr' || anchor === 'b' ? anchor : 't',
    ...(isOn(body, 'upright') && { isUpright: true }),
    ...(bend && { bend }),
    ...(child(body, 'flatTx') && { isFlat: true }),
    ...(child(body, 'spAutoFit') && {
      textOverflow: true,
      autoFit: { outlineWidth: frame.paint?.line?.widthPt ?? 0 },
    }),
    ...(attrIfAny(body, 'wrap') === 'none' && { noWrap: true }),
    ...(chain && { chain }),
  };
  // Added only once its content is read, so a box that the content itself adds to this list comes
  // before it.
  state.textBoxes.push(box);
  return box;
}

/** The text of a box, read as a story of its own below the run that holds it. */
export function readBoxContent(
  host: TextBoxHost,
  content: XmlNode | undefined,
  frame: Pick<TextBoxFrame, 'source'>,
  context: BlockContext,
): Pick<DrawingTextBox, 'paragraphs' | 'blocks'> {
  // The number is taken before the check for content, so a box that only continues another's text
  // uses one, too.
  const address = textBoxStory(frame.source.address, host.nextBox());
  if (content === undefined) return { paragraphs: [] };
  const { state } = host;
  const { body } = host.context;
  if (!body || !isLongText(content)) return readStoryContent(state, state.story, content, address, context);
  // Names what the text depends on besides its own element: the bases and the background.
  const around = `${identityOf(context.bases)} ${context.background ?? ''}`;
  const read = () => allSteps(readLongText(state, body, { element: content, address, around }, context));
  return storyContentOf(state.within(state.story, read));
}

/**
 * Remembered, so that the same defaults and color share one object and the identity in `around`
 * stays the same.
 */
const basesIn = rememberedPairs((plain: ParagraphBases, color: string): ParagraphBases => {
  const { automaticColor: _, ...font } = plain.font;
  return { ...plain, font: { ...font, color } };
});

/** The document's defaults with the color that a shape's style gives its text. */
function coloredBases(state: ReaderState, color: string | undefined): ParagraphBases {
  const plain = state.story.styles.bases;
  // Black counts as no color: the plain bases keep their automatic color, which a fixed black
  // would remove.
  return color === undefined || color === '#000000' ? plain : basesIn(plain, color);
}

// Drawings in a paragraph's runs: pictures, shapes, text boxes, groups, charts and diagrams.
import { child, childElements, type XmlNode } from '#core/xml/node.ts';
import type { AnchorShare, DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { PageSettings } from '#docx/model/section.ts';
import { drawingHyperlink } from '#docx/read/drawings/drawing-links.ts';
import { isOff } from '#docx/read/markup.ts';
import type { ObjectReader } from '#docx/read/paragraphs/inline-content.ts';
import type { ParagraphText } from '#docx/read/paragraphs/paragraph-text.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';
import { alternateContentBranch, namespaceBindingsByElement } from './alternate-content.ts';
import { readGraphic } from './diagrams/charts-and-diagrams.ts';
import type { DrawingFrame } from './drawing-frame.ts';
import { readPicture } from './pictures/read-picture.ts';
import { emu, placementOf } from './placement/anchors.ts';
import {
  type GroupMember,
  groupFilledProperties,
  groupMembers,
  isGroup,
  transformTurn,
} from './placement/group-members.ts';
import { type Axis, relativeSizeExtent } from './placement/margin-areas.ts';
import { inlineEffectExtent } from './placement/wraps.ts';
import { drawnShape, shapePaint } from './shape-look.ts';
import { hasTextBox, readTextBox } from './text-boxes.ts';
import { readVml } from './vml/read-vml.ts';

/**
 * Reads the drawings of one paragraph's runs and sums them up for that paragraph. The marks cover
 * only what was read before the call, so a caller needs them after the last run.
 */
export interface DrawingReader extends ObjectReader {
  /** What the drawings read so far say about their paragraph. */
  readonly marks: () => Partial<WordParagraph>;
}

/**
 * Keeps the tallies of one paragraph while its drawings are read; the drawn objects themselves go
 * into the shared lists of the reader state. Each paragraph needs its own instance, since the box
 * number, the flags and the changes are never reset.
 */
export class ParagraphDrawings implements DrawingReader {
  readonly state: ReaderState;
  readonly context: BlockContext;
  #boxes = 0;
  #inline = false;
  #anchored = false;
  /**
   * The height of the tallest object in the line that couldn't be drawn; 0 when there is none.
   */
  #unrendered = 0;
  readonly #changes: RevisionMark[] = [];

  constructor(state: ReaderState, context: BlockContext) {
    this.state = state;
    this.context = context;
  }

  marks(): Partial<WordParagraph> {
    // Only what was found gets a field, so spreading the result over a paragraph overwrites
    // nothing with false or 0. The list of changes is handed out itself, not as a copy, and later
    // reads still add to it.
    return {
      ...(this.#inline && { hasInlineDrawing: true }),
      ...(this.#anchored && { hasAnchoredDrawing: true }),
      ...(this.#changes.length > 0 && { objectChanges: this.#changes }),
      ...(this.#unrendered > 0 && { unrenderedInlineDrawingHeight: this.#unrendered }),
    };
  }

  /** The number of the next text box in this paragraph's runs. */
  nextBox(): number {
    return this.#boxes++;
  }

  read(node: XmlNode, text: ParagraphText, revision?: RevisionMark): void {
    const { images, textBoxes } = this.state;
    // The lengths before reading tell which objects this node adds: both lists only grow at their
    // end, so everything from here on belongs to the revision.
    const [image, box] = [images.length, textBoxes.length];
    this.#read(node, text);
    if (!revision) return;
    // In the line, the run knows of the change.
    const isChanged = [
      markFrom(images, image, revision, each => !each.inline),
      markFrom(textBoxes, box, revision, each => each.inlineId === undefined),
    ];
    // Both lists are marked before this test, as the array is built in full; a short-circuiting
    // "or" would leave the text boxes unmarked once an image was. The revision is noted once,
    // however many objects it touches.
    if (isChanged.includes(true)) this.#changes.push(revision);
  }

  #read(node: XmlNode, text: ParagraphText): void {
    const { story } = this.state;
    if (node.name === 'AlternateContent') {
      const bindings = namespaceBindingsByElement(story.pkg.xml(story.storyPart));
      const branch = alternateContentBranch(node, bindings);
      // Only the chosen branch is read, so an object and its fallback don't both appear. The
      // branch may hold another choice, which the recursion opens; without a branch nothing is
      // read.
      for (const each of branch?.children ?? []) this.#read(each, text);
    } else if (node.name === 'drawing') this.#readDrawing(node, text);
    else if (node.name === 'pict' || node.name === 'object') readVml(this, node, text);
  }

  #readDrawing(drawing: XmlNode, text: ParagraphText): void {
    const positioning = child(drawing, 'anchor') ?? child(drawing, 'inline');
    if (positioning === undefined || isHidden(positioning)) return;
    const objectId = this.state.lookUp('drawing', drawing) as string | undefined;
    const frame = this.#frameOf(positioning, text, objectId);
    const data = child(child(positioning, 'graphic'), 'graphicData');
    const content = childElements(data)[0];
    if (content === undefined) return;
    // The first element decides the kind of the whole drawing. For a group, every group beside it
    // is read too, and they share one frame and one member order.
    if (isGroup(content)) this.#readGroup(childElements(data).filter(isGroup), frame, text);
    else if (content.name === 'wsp') this.#readShape(content, frame, text);
    else {
      const read = content.name === 'pic' ? readPicture : readGraphic;
      const image = read(this.state, content, frame);
      // Both readers answer with a message in place of an image when they can't draw the content.
      if (typeof image === 'string') this.undrawn(image, frame, text);
      else this.place(image, text);
    }
  }

  #frameOf(positioning: XmlNode, text: ParagraphText, objectId: string | undefined): DrawingFrame {
    const placement = placementOf(positioning);
    const extent = child(positioning, 'extent');
    const docPr = child(positioning, 'docPr');
    const title = docPr?.attributes.title;
    const description = docPr?.attributes.descr;
    const hyperlink = drawingHyperlink(this.state.story, docPr);
    const effect = inlineEffectExtent(positioning);
    // The placement is spread first so that the fields below it win. A relative size goes before
    // the stated extent, even when it comes to 0; the extent is used when there is no such size or
    // no page is known, and a negative one becomes 0.
    return {
      ...placement,
      source: { ...text.source(), ...(objectId && { objectId }) },
      anchorParagraph: text.paragraph,
      inline: positioning.name === 'inline',
      behindText: placement.behindText ?? false,
      width: this.relative(placement.relativeSize?.width, 'horizontal') ?? Math.max(0, emu(extent, 'cx')),
      height: this.relative(placement.relativeSize?.height, 'vertical') ?? Math.max(0, emu(extent, 'cy')),
      ...(title && { title }),
      ...(description && { description }),
      ...(hyperlink && { hyperlink }),
      ...(effect && { effect }),
    };
  }

  /** A size in percent, on the page of the section. */
  relative(size: AnchorShare | undefined, axis: Axis): number | undefined {
    const page = size && (this.state.lookUp('page', '') as PageSettings | undefined);
    // With a page 600 wide and margins of 70 and 50, a share of 0.5 of the margin area gives (600
    // - 120) * 0.5 = 240.
    return page && relativeSizeExtent(size.from, axis, page) * size.share;
  }

  /** Puts a drawn object where it belongs: into the line, or among the floating ones. */
  place(image: DrawingImage, text: ParagraphText): void {
    this.state.images.push(image);
    if (!image.inline) {
      this.#anchored = true;
      return;
    }
    // The line gets the same object that the list holds, with its width as the advance.
    this.#inline = true;
    text.object({ advance: image.width, inlineImage: image });
  }

  /** Says why an object isn't drawn; one in the line keeps its room there. */
  undrawn(message: string, frame: DrawingFrame, text: ParagraphText): void {
    this.state.report('docx.drawing', message, frame.source.address);
    // A floating object that fails is only reported: it takes no room and doesn't mark the
    // paragraph as an anchor.
    if (!frame.inline) return;
    this.#inline = true;
    // The tallest one counts, not the sum: heights of 40 and 65 leave 65.
    this.#unrendered = Math.max(this.#unrendered, frame.height);
    text.objectCharacter(frame.width, frame.height);
  }

  #readShape(shape: XmlNode, frame: DrawingFrame, text: ParagraphText): void {
    const properties = child(shape, 'spPr');
    const look = this.lookOf(shape, properties, frame.width, frame.height);
    const turn = turnFields(child(properties, 'xfrm'));
    if (hasTextBox(shape)) {
      // The id is made before the box is read, because the counter may move on by then. The box
      // and its character in the line must carry the same id to find each other.
      const id = `box:${frame.source.address}/${this.#boxes}`;
      readTextBox(this, shape, { ...frame, ...turn, ...look, ...(frame.inline && { inlineId: id }) });
      this.mark(frame.inline);
      if (frame.inline) text.objectCharacter(frame.width, frame.height, id);
      return;
    }
    this.place({ ...frame, ...turn, ...look, dataUri: '' }, text);
  }

  /** Notes that the paragraph holds a drawing in its line, or anchors a floating one. */
  mark(inline: boolean): void {
    if (inline) this.#inline = true;
    else this.#anchored = true;
  }

  /**
   * The properties come separately from the shape because a group member may have its group's fill
   * put into them; the style is still taken from the shape itself.
   */
  lookOf(shape: XmlNode, properties: XmlNode | undefined, width: number, height: number) {
    const { pkg, storyPart } = this.state.story;
    const drawn = drawnShape(properties, width, height);
    const paint = shapePaint(pkg, storyPart, properties, child(shape, 'style'));
    return { ...(drawn && { shape: drawn }), ...(Object.keys(paint).length > 0 && { paint }) };
  }

  /** A group's members float by themselves; one in the line has an empty drawing that keeps its place there. */
  #readGroup(groups: readonly XmlNode[], frame: DrawingFrame, text: ParagraphText): void {
    const id = `group:${frame.source.address}/${this.#boxes}`;
    this.placeGroup(frame, id, text, inside => {
      for (const member of groupMembers(groups, frame.width, frame.height)) this.#readMember(member, inside);
    });
  }

  /** Reads a group's members in the frame that they get; a group in the line keeps its place there. */
  placeGroup(
    frame: DrawingFrame,
    id: string,
    text: ParagraphText,
    readMembers: (inside: DrawingFrame) => void,
  ): void {
    // Members of a group in the line are read as floating ones without wrapping, so none of them
    // takes room in the text by itself. The group's id ties them to the carrier below.
    const inside: DrawingFrame & { readonly inlineGroup?: string } = frame.inline
      ? { ...frame, inline: false, wrap: 'none', inlineGroup: id }
      : frame;
    readMembers(inside);
    // This asks the outer frame, not the members' one, so a group in the line doesn't count as an
    // anchored drawing.
    this.mark(frame.inline);
    if (!frame.inline) return;
    // The carrier follows its members in the list and keeps the outer frame, still in the line, so
    // the text advances by the whole group's width once.
    const carrier: DrawingImage = { ...frame, dataUri: '', textBoxId: id };
    this.state.images.push(carrier);
    text.object({ advance: frame.width, inlineImage: carrier });
  }

  #readMember(member: GroupMember, frame: DrawingFrame): void {
    const { node, frame: memberFrame, order, groups } = member;
    // Width and height stay those of the whole group; the member's own place, size and turn are in
    // its frame. That turn already includes the groups': 30 degrees in a group turned by 90 gives
    // 120, or 60 when the group is also mirrored one way.
    const placed = { ...frame, memberFrame, groupOrder: order };
    if (node.name !== 'wsp') {
      const image =
        node.name === 'pic' ? readPicture(this.state, node, placed) : this.#graphicOf(node, placed);
      // Only a report is needed here, as the carrier keeps the room of a group in the line.
      if (typeof image === 'string') this.state.report('docx.drawing', image, frame.source.address);
      else this.state.images.push(image);
      return;
    }
    const properties = groupFilledProperties(child(node, 'spPr'), groups);
    // The outline is built for the scaled size: a member 100 wide in a group whose 400 units span
    // 200 points is 50 points wide.
    const look = this.lookOf(node, properties, memberFrame.width, memberFrame.height);
    if (hasTextBox(node)) readTextBox(this, node, { ...placed, ...look, groupMember: order });
    else this.state.images.push({ ...placed, ...look, dataUri: '' });
  }

  /** The chart or diagram of a group's frame. */
  #graphicOf(node: XmlNode, frame: DrawingFrame): DrawingImage | string {
    // An empty frame gives a message, which the caller reports like any other failure.
    const graphic = childElements(child(child(node, 'graphic'), 'graphicData'))[0];
    return graphic ? readGraphic(this.state, graphic, frame) : 'Group member is not supported';
  }
}

/** Notes the change on the floating objects that were read from a place on; answers whether there are any. */
function markFrom<T extends DrawingImage | DrawingTextBox>(
  objects: T[],
  from: number,
  revision: RevisionMark,
  floats: (object: T) => boolean,
): boolean {
  let isMarked = false;
  for (let at = from; at < objects.length; at++) {
    const object = objects[at]!;
    if (!floats(object)) continue;
    // A copy takes the object's place in the list, and a mark it already has is kept. Images in
    // the line are skipped, so the object that the text holds stays the one in the list.
    objects[at] = { ...object, revision: object.revision ?? revision };
    isMarked = true;
  }
  return isMarked;
}

/** Somebody hid it. In the line there is nothing to hide: the text would run together. */
function isHidden(positioning: XmlNode): boolean {
  // A missing attribute means visible, and so does one that is present but switched off.
  const hidden = child(positioning, 'docPr')?.attributes.hidden;
  return positioning.name === 'anchor' && hidden !== undefined && !isOff(hidden);
}

/** A shape's own turn, where it has one. */
function turnFields(xfrm: XmlNode | undefined) {
  // Zero and false are left out, so the spread over the frame adds only a real turn. A `rot` of
  // 5400000 gives 90 degrees.
  const { rotation, flipH, flipV } = transformTurn(xfrm);
  return {
    ...(rotation !== 0 && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
  };
}

export const drawingReader = (state: ReaderState, context: BlockContext): DrawingReader =>
  new ParagraphDrawings(state, context);

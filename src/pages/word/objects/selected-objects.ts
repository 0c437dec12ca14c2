// The selected pictures, shapes and text boxes of a page: how the pointer and keys choose them, and where they stand.
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { ordered, type WordPosition } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory, storyOf } from '#docx/edit/document/story-name.ts';
import { emptyPictureControl } from '#docx/edit/forms/picture-control.ts';
import { insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { type DrawingPlace, drawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { drawingOffsets } from '#docx/edit/objects/place/relocate-drawing.ts';
import { linkTextBoxes } from '#docx/edit/objects/shapes/text-chains.ts';
import { storedTurn } from '#docx/edit/objects/size-and-turn.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { hasLettersAt } from '#docx/layout/places/pointed-text.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { ChartEditor } from '#pages/charts/chart-editor.ts';
import { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import { endsCropping, pressObjectKey } from '#pages/shared/objects/object-keys.ts';
import { ObjectPainter } from '#pages/shared/objects/object-painter.ts';
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import { ObjectMoves } from '#pages/shared/objects/place/object-moves.ts';
import { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { changePicture, insertAndSelect } from '#pages/word/objects/put-objects.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';
import { CropMode } from './crop-mode.ts';
import { draggedFrame } from './dragged-size.ts';
import {
  depthIn,
  foremostAt,
  idOf,
  isHeld,
  isOnFrame,
  objectsOn,
  type ShownObject,
} from './object-places.ts';
import type { ObjectSelection } from './object-selection.ts';
import { PulledObjects } from './pulled-objects.ts';
import { WordCharts } from './word-charts.ts';
import { WordDiagrams } from './word-diagrams.ts';
import { WordObjects } from './word-objects.ts';
import { isForText, writeInShape } from './write-in-shape.ts';

/** Pages by how near they are to this one, which may be gone. */
function* outwards(page: number, count: number): Generator<number> {
  for (let away = 0; away <= Math.max(page, count); away++)
    for (const next of away === 0 ? [page] : [page + away, page - away])
      if (next >= 0 && next < count) yield next;
}

export class SelectedObjects implements ObjectSelection {
  readonly editor: WordObjects;
  readonly painter: ObjectPainter;
  /** The same, with the elements of a selected chart. */
  readonly charts: ChartEditor;
  readonly diagrams: DiagramDesk;
  readonly #view: WordRooms;
  readonly #moves: ObjectMoves;
  readonly points: PointEditing;
  readonly #crop: CropMode;
  #ids: readonly string[] = [];
  /** The same list as long as nothing was selected since a command put it in. */
  #inserted: readonly string[] | undefined;
  /** The text box whose text is to go on in the next one that is clicked. */
  #linked: DrawingPlace | undefined;
  #linkTold: (() => void) | undefined;
  #page = 0;
  #isChoosing = false;

  constructor(view: WordRooms) {
    this.#view = view;
    this.editor = new WordObjects(view, this);
    this.painter = new ObjectPainter(this.editor);
    this.charts = new ChartEditor(
      new WordCharts(view, this.editor, form =>
        insertAndSelect(view, tr('Insert Chart'), insertChart({ form })),
      ),
    );
    this.diagrams = new DiagramDesk(new WordDiagrams(view), () => view.tellFrameSoon());
    this.#crop = new CropMode(view);
    const { pages } = view;
    const isBusy = () => this.#crop.isOn || this.points.isOn;
    const cornerOf = () => pages.placed(this.#page, { x: 0, y: 0, width: 0, height: 0 });
    const toSurface = <Frame extends ObjectFrame>(frame: Frame): Frame => ({
      ...frame,
      ...pages.placed(this.#page, frame),
    });
    const fromSurface = <Frame extends ObjectFrame>(frame: Frame): Frame => ({
      ...frame,
      x: (frame.x - cornerOf().x) * pointsPerPixel,
      y: (frame.y - cornerOf().y) * pointsPerPixel,
      width: frame.width * pointsPerPixel,
      height: frame.height * pointsPerPixel,
    });
    this.points = new PointEditing({
      surface: pages.surface,
      editor: this.editor,
      toSurface,
      fromSurface,
      refresh: () => this.show(),
      reshape: (name, object, paths) => this.editor.reshape(name, object, paths),
    });
    const pulled = new PulledObjects(view, this);
    this.#moves = new ObjectMoves({
      surface: pages.surface,
      editor: this.editor,
      get zoom() {
        return pages.surface.zoom * pixelsPerPoint;
      },
      get isBusy() {
        return isBusy();
      },
      toSurface,
      fromSurface,
      settle: draggedFrame,
      drop: frame => pulled.drop(frame),
      copy: (by, frame) => pulled.copy(by, frame),
      focus: () => this.#view.focus(),
      inner: this.#inside(),
    });
  }

  /** A double click on a shape leads into its text; within charts and diagrams it means what they say. */
  #inside(): InnerObjects {
    const inner = this.diagrams.inside(this.charts.inner);
    const { open } = inner;
    inner.open = () => {
      if (!writeInShape(this.#view)) open?.();
    };
    return inner;
  }

  /** The selected ones that are still there, back to front. */
  get all(): readonly ShownObject[] {
    if (this.#ids.length === 0) return [];
    // A picture that gets smaller may go back several pages.
    for (const page of outwards(this.#page, this.#view.pages.pages.count)) {
      const found = this.#objectsOf(page).filter(object => this.#ids.includes(idOf(object)));
      if (found.length === 0) continue;
      this.#page = page;
      return found.map(object => this.#turned(object));
    }
    return [];
  }

  /** The texts of the selected boxes and shapes, in the document's order; of groups, those of all members. */
  get texts(): readonly StoryName[] {
    const boxes = this.all.flatMap(object => (object.kind === 'group' ? object.members : [object]));
    const own = boxes.flatMap(({ model }) => {
      const [first] = 'paragraphs' in model ? model.paragraphs : [];
      return first ? [storyOf(first.source)] : [];
    });
    if (own.length === 0) return [];
    const stories = storiesOf(this.#view.session.document.model);
    return stories.filter(story => own.some(each => sameStory(each, story)));
  }

  /** What can be edited on this page: groups, then their members. */
  get here(): readonly ShownObject[] {
    return this.#objectsOf(this.page)
      .filter(object => this.placeOf(object) !== undefined)
      .map(object => this.#turned(object));
  }

  /** What can be edited on all pages and in all texts; what stands in a header is there once. */
  get everywhere(): readonly ShownObject[] {
    const all = Array.from({ length: this.#view.pages.pages.count }, (_, page) => this.#objectsOf(page));
    const byId = new Map(all.flat().map(object => [idOf(object), object]));
    return [...byId.values()].filter(object => this.standing(object).place !== undefined);
  }

  /** The box whose text somebody writes, while nothing is selected: its tab and frame show, and letters go into it. */
  get around(): ShownObject | undefined {
    const { stories, session, caretPage } = this.#view;
    const { place } = stories;
    if (this.#ids.length > 0 || place?.kind !== 'textBox') return undefined;
    const { story } = session.document;
    return this.#objectsOf(caretPage).findLast(
      ({ kind, model }) =>
        kind !== 'group' &&
        'paragraphs' in model &&
        model.paragraphs.some(({ source }) => sameStory(storyOf(source), story)),
    );
  }

  /** Whoever changes the box around the caret means the box from then on. Answers whether there was one. */
  hold(): boolean {
    const box = this.around;
    if (!box) return false;
    const page = this.#view.caretPage;
    this.#view.session.openStory(storyOf(box.anchor));
    this.#goTo(page);
    this.choose([idOf(box)]);
    return true;
  }

  /** The one selected object; of several, the one behind all others. */
  get shown(): ShownObject | undefined {
    return this.all[0];
  }

  get places(): readonly DrawingPlace[] {
    return this.all.flatMap(object => this.placeOf(object) ?? []);
  }

  get place(): DrawingPlace | undefined {
    const object = this.shown;
    return object && this.placeOf(object);
  }

  /** The page of the selected objects, else that of the caret. */
  get page(): number {
    return this.#ids.length > 0 ? this.#page : this.#view.caretPage;
  }

  /** The handles cut parts of the picture off instead of sizing it. */
  get crops(): boolean {
    return this.#crop.isOn;
  }

  toggleCrop(): void {
    this.#crop.toggle();
    this.show();
    this.#view.tellFrameSoon();
  }

  /** Call whenever pages or zoom have changed. */
  show(): void {
    const [object, ...others] = this.all;
    if (this.#ids.length > 0 && !object) {
      this.drop();
      return;
    }
    if (this.around) this.#page = this.#view.caretPage;
    this.#crop.show(others.length === 0 ? object : undefined, this.#page);
    this.#moves.show();
    this.points.show();
  }

  drop(): void {
    if (this.#ids.length === 0 || this.#isChoosing) return;
    this.#ids = [];
    this.#crop.end();
    this.#moves.show();
    this.points.show();
    this.#view.tellFrameSoon();
  }

  /** Selects objects of the page that is worked on. */
  choose(ids: readonly string[]): void {
    const { page } = this;
    const chosen = this.#objectsOf(page).filter(object => ids.includes(idOf(object)));
    const last = chosen.findLast(object => this.placeOf(object) !== undefined);
    if (!last) {
      this.#leave();
      return;
    }
    this.#page = page;
    this.#ids = chosen.map(idOf);
    // The text's selection follows, which else would end this one.
    this.#isChoosing = true;
    this.#selectText(last);
    this.#isChoosing = false;
    this.show();
    this.#view.tellFrameSoon();
    this.painter.paint();
  }

  /** They stay below the pointer, also where they end out of sight: a second press means them as well. */
  #choosePointed(ids: readonly string[]): void {
    this.#view.pages.keepingSight(() => this.choose(ids));
  }

  /** The caret stands behind the objects then: what is typed next mustn't replace them. */
  #leave(): void {
    const { focus } = this.#view.session.selection;
    if (this.all.length > 0) this.#view.select({ anchor: focus, focus });
    this.drop();
  }

  /** Selects the object of that name, which a command has just put in. */
  selectNew(id: string): void {
    if (!this.chooseOnItsPage(id)) return;
    this.#inserted = this.#ids;
    this.#view.tellFrameSoon();
  }

  /** Selects what came to another page than the one that is worked on; answers whether it is there. */
  chooseOnItsPage(id: string, near = this.#view.caretPage): boolean {
    const { pages, stories } = this.#view;
    // A header is on the pages before, too; text may have taken its object there.
    const first = stories.isBody ? Math.max(0, near - 1) : near;
    const pageOfNew = () => {
      const holds = (page: number) => objectsOn(pages.pages, page).some(each => each.id === id);
      for (let page = first; page < pages.pages.count; page++) if (holds(page)) return page;
      return undefined;
    };
    // Until its page is laid out anew, the old one is shown there.
    pages.layOutUntil(() => pageOfNew() !== undefined);
    const page = pageOfNew();
    if (page === undefined) return false;
    this.#goTo(page);
    this.choose([id]);
    return true;
  }

  /** What was just put in, while it is selected: whoever did that wants to format it next. */
  get newObject(): string | undefined {
    return this.#ids === this.#inserted ? this.#ids[0] : undefined;
  }

  /**
   * `true` when an object was pressed, which is selected now and follows the pointer. With Shift or Ctrl it comes to the
   * others. A press on a selected group means the member there, and while one is selected or written in, they are pressed
   * themselves.
   */
  press(event: PointerEvent): boolean {
    const { pages } = this.#view;
    const { page, x, y } = pages.pagePoint(pages.surface.pointAt(event));
    if (this.#linked && this.#linkTo(page, { x, y })) return true;
    const adds = event.shiftKey || event.ctrlKey || event.metaKey;
    if (adds && (this.#isBesideWritten(page, { x, y }) || this.#isBesideText(page, { x, y })))
      pages.keepingSight(() => this.hold());
    // With a key held, a text box is chosen as a whole once something else is.
    const isWhole = adds && this.#ids.length > 0 && page === this.#page;
    const written = this.around;
    const found = this.#objectAt(page, { x, y }, isWhole) ?? this.#boxAround(page, { x, y });
    if (!found) return false;
    const isOpen = (each: ShownObject) => written !== undefined && idOf(each) === idOf(written);
    const memberAt = ({ members }: ShownObject) => members.findLast(each => depthIn(each, { x, y }) >= 0);
    const isInside =
      page === this.#page && found.members.some(each => this.#ids.includes(idOf(each)) || isOpen(each));
    const framed = found.members.find(each => isOpen(each) && isOnFrame(each, { x, y }));
    const object = framed ?? ((isInside && memberAt(found)) || found);
    const id = idOf(object);
    const isIn = page === this.#page && this.#ids.includes(id);
    let afterClick: (() => void) | undefined;
    if (isWhole) {
      if (!isIn) this.#choosePointed([...this.#ids, id]);
      else if (event.shiftKey) afterClick = () => this.#choosePointed(this.#ids.filter(each => each !== id));
    } else if (!isIn) {
      this.#goTo(page);
      this.#choosePointed([id]);
    } else if (this.#ids.length > 1) afterClick = () => this.#choosePointed([id]);
    else {
      const member = memberAt(object);
      if (member) afterClick = () => this.#choosePointed([idOf(member)]);
    }
    if (!adds && this.#asksForPicture(object)) afterClick = () => this.#view.do(changePicture(this.#view));
    this.#moves.startMove(event, afterClick);
    return true;
  }

  /** Whether somebody writes in a box, and another object lies at the point. */
  #isBesideText(page: number, point: Point): boolean {
    const written = this.around;
    if (!written || page !== this.page) return false;
    const found = foremostAt(objectsOn(this.#view.pages.pages, page), this.#linesOf(page), point, true);
    return found !== undefined && found.id !== written.id;
  }

  /** Whether another object than the box that somebody writes in lies at a point of its page. */
  #isBesideWritten(page: number, point: Point): boolean {
    const { around } = this;
    if (!around || page !== this.#view.caretPage) return false;
    const found = objectsOn(this.#view.pages.pages, page).findLast(each => isHeld(each, point, true));
    return found !== undefined && ![found, ...found.members].some(each => idOf(each) === idOf(around));
  }

  /** The text of the selected box goes on in the one that is clicked next. */
  startLink(): void {
    this.#linked = this.place;
    this.#linkTold = this.#view.host.notify(tr('Click the empty text box in which the text is to go on.'));
  }

  #linkTo(page: number, point: Point): boolean {
    const from = this.#linked!;
    this.#linked = undefined;
    this.#linkTold?.();
    const box = objectsOn(this.#view.pages.pages, page).findLast(
      object => isForText(object) && depthIn(object, point) >= 0,
    );
    const to = box && this.placeOf(box);
    const link = () => this.#view.editOnce(tr('Create Text Link'), linkTextBoxes(from, to!));
    // The caret is in the first box, and the person looks at this one.
    if (to) this.#view.pages.keepingSight(link);
    return to !== undefined;
  }

  /** A menu is to open there. */
  point(event: MouseEvent): Promise<void> {
    return this.#moves.point(event);
  }

  /** The square in an empty control for a picture. */
  #asksForPicture(object: ShownObject): boolean {
    const { readOnly, session, selection } = this.#view;
    if (readOnly || object.kind !== 'picture') return false;
    return emptyPictureControl(session.document, ordered(selection).start) !== undefined;
  }

  /**
   * Whether a selected object lies under the mouse; another one there is selected first. A selected text box is meant as a
   * whole, any other by its frame alone.
   */
  isAt(event: MouseEvent): boolean {
    const { pages } = this.#view;
    const { page, x, y } = pages.pagePoint(pages.surface.pointAt(event));
    const isSelected = ({ id: whole }: ShownObject) =>
      page === this.#page && this.#ids.some(id => id.startsWith(whole));
    const around = this.#objectAt(page, { x, y }, true);
    const object = around && isSelected(around) ? around : this.#objectAt(page, { x, y });
    const isIn = object && isSelected(object);
    if (object && !isIn) {
      this.#goTo(page);
      this.#choosePointed([object.id]);
    }
    return object !== undefined;
  }

  /** A shape in the older markup may be written anew by an edit; it has another id then, and stays selected. */
  keeping(edit: () => void): void {
    // What stays in the older markup is counted, and may have another number.
    const isOlder = (id: string) => id.includes('#vml:');
    const before = this.all;
    const chosen = before.map(idOf);
    const known = new Set(chosen.some(isOlder) ? this.here.map(idOf) : []);
    edit();
    if (known.size === 0) return;
    const made = this.here.filter(object => !known.has(idOf(object)) && !isOlder(idOf(object)));
    // Of a group that was written anew, the same member is meant, or all of it.
    const isMeant = (object: ShownObject) => before.some(({ member }) => member === object.member);
    const meant = made.filter(isMeant).map(idOf);
    if (meant.length > 0) this.choose([...chosen.filter(id => !isOlder(id)), ...meant]);
  }

  /** `true` when the key was meant for the selected objects. */
  key(event: KeyboardEvent): boolean {
    if (event.key === 'Escape' && this.painter.stop()) return true;
    if (this.crops && endsCropping(event)) {
      this.toggleCrop();
      return true;
    }
    if (event.key === 'Tab' && this.#isInCell()) {
      // It leads to the next cell then, as behind any other letter.
      this.#leave();
      return false;
    }
    // They draw the selection further, as from any other letter.
    if (event.shiftKey && !event.altKey && /^Arrow/.test(event.key) && this.isLetter) return false;
    return this.all.length > 0 && (this.diagrams.key(event) || pressObjectKey(this.charts, event));
  }

  /** Whether all that is selected is one object that stands like a letter in the open text. */
  get isLetter(): boolean {
    const [object, ...others] = this.all;
    if (!object?.inline || object.member !== undefined || others.length > 0) return false;
    return this.placeOf(object) !== undefined;
  }

  #isInCell(): boolean {
    const { document, selection } = this.#view.session;
    return this.isLetter && tableAt(document, selection.focus.paragraph) !== undefined;
  }

  /** Nothing for what stands in another text than the open one. */
  placeOf(object: ShownObject): DrawingPlace | undefined {
    return placeIn(this.#view.session.document, object);
  }

  /** The text that holds an object, and its place there: the box around the caret isn't in the text that is open. */
  standing(object: ShownObject): { readonly text: WordEditingDocument; readonly place?: DrawingPlace } {
    const { document } = this.#view.session;
    const isOpen = sameStory(storyOf(object.anchor), document.story);
    const text = isOpen ? document : textAround(document.model, object);
    const place = placeIn(text, object);
    return { text, ...(place && { place }) };
  }

  /** How far below the top of the page's text the object's paragraph begins; nothing outside the body. */
  depthOfAnchor({ anchor }: ShownObject): number | undefined {
    const laid = this.#view.pages.pages.page(this.page);
    const line = pageLines(laid).find(({ placed }) => placed.paragraph.source.address === anchor.address);
    return line && !line.cell && this.#view.stories.isBody ? line.y - laid.section.page.top : undefined;
  }

  /** What is chosen next counts on this page. */
  #goTo(page: number): void {
    this.#ids = [];
    this.#page = page;
    this.#view.lookAt(page);
  }

  #objectsOf(page: number): readonly ShownObject[] {
    const { pages } = this.#view.pages;
    return page < pages.count ? objectsOn(pages, page).flatMap(object => [object, ...object.members]) : [];
  }

  /** The caret's place is that of the object, and the clipboard takes it. */
  #selectText(object: ShownObject): void {
    const place = this.placeOf(object)!;
    const { node } = this.#view.session.document.paragraph(place.paragraph)!;
    const { start, end } = drawingOffsets(node, place) ?? { start: 0, end: 0 };
    const at = (offset: number): WordPosition => ({ paragraph: place.paragraph, offset });
    this.#view.select({ anchor: at(start), focus: at(end) });
  }

  /** Pages show a group's members as they are turned, and not the group. */
  #turned(object: ShownObject): ShownObject {
    const place = object.kind === 'group' ? this.placeOf(object) : undefined;
    const turn = place && storedTurn(this.#view.session.document, place);
    if (!turn) return object;
    const { frame, model } = object;
    return { ...object, frame: { ...frame, rotation: turn.rotation }, model: { ...model, ...turn } };
  }

  /** Text wins over what lies behind it, and so does what hides that. */
  #objectAt(page: number, point: Point, isWhole = false): ShownObject | undefined {
    const objects = objectsOn(this.#view.pages.pages, page).filter(object => this.placeOf(object));
    const found = foremostAt(objects, this.#linesOf(page), point, isWhole);
    return found?.behindText && this.#hasTextAt(page, point) ? undefined : found;
  }

  /** One click on the frame of a text box leaves its text and takes hold of the box. */
  #boxAround(page: number, point: Point): ShownObject | undefined {
    const { pages, stories } = this.#view;
    const isInBox = stories.place?.kind === 'textBox';
    if (!isInBox || !foremostAt(objectsOn(pages.pages, page), this.#linesOf(page), point)) return undefined;
    stories.leave();
    return this.#objectAt(page, point);
  }

  #hasTextAt(page: number, point: Point): boolean {
    return this.#linesOf(page).some(line => hasLettersAt(line, point));
  }

  #linesOf(page: number): readonly PageLine[] {
    return pageLines(this.#view.pages.pages.page(page));
  }
}

function placeIn(
  text: WordEditingDocument,
  { anchor, id, kind, member }: ShownObject,
): DrawingPlace | undefined {
  const paragraph = anchor.part === text.story.part ? text.indexOf(anchor.address) : undefined;
  if (paragraph === undefined) return undefined;
  return drawingPlace(text, paragraph, id, kind === 'group' ? undefined : member);
}

const lastOpened = new WeakMap<WordDocumentModel, WordEditingDocument>();

/** The same record while the document is. */
function textAround(model: WordDocumentModel, { anchor }: ShownObject): WordEditingDocument {
  const story = storyOf(anchor);
  const last = lastOpened.get(model);
  if (last && sameStory(last.story, story)) return last;
  const text = new WordEditingDocument(model, story);
  lastOpened.set(model, text);
  return text;
}

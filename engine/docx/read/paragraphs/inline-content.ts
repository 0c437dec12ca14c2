// Walks a paragraph's content into runs: text, breaks, marks, fields, links, tracked changes and objects.
import { attr, attrIfAny, child, textContent, type XmlNode } from '#core/xml/node.ts';
import {
  mathAddress,
  noteReferenceAddress,
  optionalHyphenAddress,
  runAddress,
} from '#docx/model/addresses.ts';
import type { RevisionMark, WordTextRun } from '#docx/model/run.ts';
import { sameOpenFields } from '#docx/read/again/reading-trace.ts';
import { storedSign } from '#docx/read/drawings/alternate-content.ts';
import { buttonText } from '#docx/read/fields/drawn-by-code.ts';
import { fieldEquation } from '#docx/read/fields/equation-field.ts';
import { fieldRole } from '#docx/read/fields/field-roles.ts';
import { formCheckboxSpec, formDropDownText } from '#docx/read/fields/form-checkbox.ts';
import { Field, OpenFields } from '#docx/read/fields/open-fields.ts';
import { combinedCharacters, enclosedCharacters } from '#docx/read/fields/overstruck.ts';
import { drawnSymbols } from '#docx/read/fonts/symbol-fonts.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { isOff, valOf } from '#docx/read/markup.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';
import { pageOrColumn, runText } from '#docx/read/runs/run-text.ts';
import { hyperlinkInstruction, hyperlinkTarget } from './hyperlink-code.ts';
import type { ParagraphText } from './paragraph-text.ts';
import { lookChangeOf, revisionOf } from './revisions.ts';
import { readRuby } from './ruby.ts';

/**
 * Marks that can be put on a run, all optional so that several sets can be spread over each other.
 * Text, font and source are left out, as they don't come from marks.
 */
type RunFields = Partial<Omit<WordTextRun, 'text' | 'font' | 'source'>>;

/** Reads the drawings and older pictures of a run. */
export interface ObjectReader {
  /** The drawing that an element holds; the element itself, or the branch that can be drawn. */
  readonly read: (node: XmlNode, text: ParagraphText, revision?: RevisionMark) => void;
}

/** What the elements around a run put on it. */
interface Surroundings {
  /**
   * The innermost tracked change that counts; inside removed text the removal stays in force.
   */
  readonly revision?: RevisionMark;
  readonly hyperlink?: WordTextRun['hyperlink'];
  readonly ruby?: WordTextRun['ruby'];
}

/** No text has so many comments at once. Damage leaves ranges without an end, which would go on through all text. */
const mostComments = 100;

/**
 * One instance reads one paragraph. Text gathers in the shared ParagraphText and becomes runs when
 * it is flushed, with the address, look and fields set there at that moment. So whatever changes
 * one of these has to flush first, or earlier text would get the marks of what comes after it.
 */
export class InlineContent {
  readonly #state: ReaderState;
  readonly #text: ParagraphText;
  readonly #font: WordFont;
  readonly #background: string | undefined;
  readonly #objects: ObjectReader;
  readonly #fields: OpenFields;
  /**
   * Ids of the comment ranges open at this point. The array is replaced and not changed in place,
   * because the flow record may still hold the old one and `read` compares the two by identity.
   */
  #comments: readonly string[];
  /**
   * Counts the runs read so far, at whatever depth they stand, to give each its address. Skipping
   * or reordering runs would shift the addresses of those behind.
   */
  #runs = 0;
  #equations = 0;

  constructor(
    state: ReaderState,
    text: ParagraphText,
    font: WordFont,
    context: BlockContext,
    objects: ObjectReader,
  ) {
    this.#state = state;
    this.#text = text;
    this.#font = font;
    this.#background = context.background;
    this.#objects = objects;
    this.#comments = state.flow.comments;
    // Starts with the fields that earlier paragraphs left open, so a field may begin in one
    // paragraph and end in another.
    this.#fields = new OpenFields(state.flow.fields, field => fieldRole(state, field));
  }

  /** Reads the children of a paragraph, and leaves open what goes on after it. */
  read(paragraph: XmlNode, context: BlockContext): void {
    // A change that covers the whole block is handed down as if an element around the content had
    // stated it.
    this.#walk(paragraph, context.revision ? { revision: context.revision } : {});
    this.#text.flush();
    const { flow } = this.#state;
    const left = this.#fields.left();
    // `left()` may give a new list with equal contents; the old one is then taken again, so that
    // the identity check below sees no change.
    const fields = sameOpenFields(left, flow.fields) ? flow.fields : left;
    // The same record where nothing changed: by that, the blocks behind this one are known to read as before.
    if (this.#comments !== flow.comments || fields !== flow.fields)
      this.#state.flow = { comments: this.#comments, fields };
  }

  #walk(container: XmlNode, around: Surroundings): void {
    for (const node of container.children) this.#readInline(node, around);
  }

  /**
   * Elements without a case here are passed over together with their content. A new kind of
   * wrapper needs a case of its own before its text shows up.
   */
  #readInline(node: XmlNode, around: Surroundings): void {
    switch (node.name) {
      case 'r':
        this.#readRun(node, around);
        break;
      case 'hyperlink':
        this.#readLink(node, around);
        break;
      case 'ins':
      case 'del':
      case 'moveFrom':
      case 'moveTo':
        this.#readRevision(node, around);
        break;
      case 'smartTag':
      case 'customXml':
      case 'dir':
      case 'bdo':
        this.#walk(node, around);
        break;
      // Only the content part is walked; the control's properties hold nothing to show.
      case 'sdt': {
        const content = child(node, 'sdtContent');
        if (content) this.#walk(content, around);
        break;
      }
      case 'fldSimple':
        this.#readSimpleField(node, around);
        break;
      case 'commentRangeStart':
        // Keeps the latest 100 open ids and adds the new one, so the list holds at most 101 and
        // the oldest drop out first.
        this.#comments = [...this.#comments.slice(-mostComments), attr(node, 'id')];
        return;
      case 'commentRangeEnd':
        this.#comments = this.#comments.filter(id => id !== attr(node, 'id'));
        return;
      case 'oMath':
        this.#readMath(node, false, around);
        break;
      case 'oMathPara':
        this.#readMathParagraph(node, around);
        break;
      case 'AlternateContent': {
        // The fallback is preferred and the first choice taken only without one. Just one branch
        // is walked, or the same content would appear twice.
        const branch = child(node, 'Fallback') ?? child(node, 'Choice');
        if (branch) this.#walk(branch, around);
        break;
      }
    }
  }

  #readRevision(node: XmlNode, around: Surroundings): void {
    const revision = revisionOf(node);
    // Text inserted within a deletion is still deleted, so the outer removal wins over a change
    // nested in it. In the other direction, a deletion within an insertion replaces the insertion.
    const removes = around.revision?.type === 'deletion' || around.revision?.type === 'moveFrom';
    this.#walk(node, removes || !revision ? around : { ...around, revision });
  }

  #readLink(node: XmlNode, around: Surroundings): void {
    const relationships = this.#state.story.pkg.relationships(this.#state.story.storyPart);
    const code = hyperlinkInstruction(node, relationships);
    const hyperlink = hyperlinkTarget(node, relationships);
    // Without a target or anchor there is nothing to link to, and within a field's instruction the
    // text is code. Either way only the content is read, with no field opened for the link.
    if (code === undefined || this.#fields.inCode) {
      this.#walk(node, around);
      return;
    }
    const field = this.#newField();
    field.code = code;
    field.separated = true;
    // A link is treated as a field that already has its instruction and is in its result: all its
    // runs share the field id, and the first also carries the code.
    field.role = { all: { fieldId: field.id }, first: { fieldCode: code } };
    this.#fields.begin(field);
    this.#walk(node, { ...around, hyperlink });
    // Text still waiting belongs to the link, so it has to become runs before the field is closed.
    this.#text.flush();
    this.#fields.end();
  }

  /**
   * Goes through the same steps as a field made of separate characters: begin, separate, result,
   * end. The instruction comes from an attribute, so it is complete before the role is worked out.
   */
  #readSimpleField(node: XmlNode, around: Surroundings): void {
    const field = this.#newField();
    field.code = attr(node, 'instr');
    this.#fields.begin(field);
    this.#separate(field);
    this.#walk(node, around);
    this.#endField(around);
  }

  #newField(): Field {
    return new Field(this.#state.newField());
  }

  /**
   * The instruction is complete here, which the role depends on. Text from before is flushed first
   * so that it doesn't take on the new role.
   */
  #separate(field: Field): void {
    this.#text.flush();
    field.separated = true;
    field.role = fieldRole(this.#state, field);
  }

  #endField(around: Surroundings): void {
    this.#text.flush();
    const field = this.#fields.innermost;
    if (field === undefined) return;
    // Has to come before `end()`, since what is drawn takes its marks from the fields that are
    // still open.
    if (!field.hasResult) this.#drawWithoutResult(field, around);
    this.#fields.end();
    const outer = this.#fields.inCode;
    const holder = this.#fields.innermost;
    // With the field closed, this asks where it stood. Outside any instruction nothing more is to
    // be done, because its result is already in the text.
    if (outer === undefined || holder === undefined) return;
    // A field directly in an instruction is added there with its code and result. If it stood in
    // the result of another field that is itself within the instruction, its result only lengthens
    // that field's result, which is handed on when that one ends.
    if (holder === outer) outer.addNested(field.nested ?? [field.code], field.result);
    else holder.result += field.result;
  }

  /** Some fields show what their instruction says, or a number that isn't known yet. */
  #drawWithoutResult(field: Field, around: Surroundings): void {
    // Within another field's instruction nothing is drawn; what is shown there is up to the outer
    // field.
    if (this.#fields.isInOtherCode) return;
    const show = (fields: RunFields & { readonly text?: string }) => {
      this.#text.fields = this.#runFields({}, around);
      this.#text.object(fields);
      this.#fields.ran();
    };
    // The cases go from special to general, and the first that fits is drawn. An equation is only
    // looked for when the instruction is neither enclosed nor combined characters.
    const enclosed = enclosedCharacters(field.pieces);
    const combined = enclosed ? undefined : combinedCharacters(field.pieces);
    const equation = enclosed || combined ? undefined : fieldEquation(field.code);
    const button = buttonText(field.code);
    // A field that ended without a separator hasn't had its role set by `#separate`, so it is
    // worked out here.
    const { all, first } = field.separated ? field.role : fieldRole(this.#state, field);
    const own = { fieldId: field.id, fieldCode: field.code };
    if (enclosed) show({ ...own, enclosed, display: enclosed.text });
    else if (combined) show({ ...own, combined, display: combined.text });
    else if (equation) {
      // The equation keeps size and other properties of the current look and changes only the
      // family.
      const font = { ...this.#text.look.font, family: 'Cambria Math' };
      show({ ...own, math: { node: equation, display: false, font, isFixed: true } });
    } else if (button) show({ ...own, display: button });
    else if (field.dropDown) show({ ...own, display: field.dropDown });
    else if (all.pageField) show({ text: '', ...all, ...first });
    // Entries for indexes and tables are only seen by their codes, hidden or not.
    else if (/^\s*(?:XE|TA|TC|RD)\s/i.test(field.code)) show({ text: '', hidden: false, ...own });
    // Whoever looks at codes sees those of all fields.
    else if (field.role.first.fieldCode !== undefined) show({ text: '' });
    else if (!field.separated) show({ text: '', ...first, fieldId: field.id });
  }

  /**
   * Later entries win: marks of open fields over the run's own, then those of the elements around.
   * A link element goes before a link that a field gives. Absent marks are left out and not set to
   * undefined.
   */
  #runFields(own: RunFields, around: Surroundings): RunFields {
    const fields = this.#fields.runFields();
    const hyperlink = around.hyperlink ?? fields.hyperlink;
    return {
      ...own,
      ...fields,
      ...(hyperlink && { hyperlink }),
      ...(around.revision && { revision: around.revision }),
      ...(around.ruby && { ruby: around.ruby }),
      ...(this.#comments.length > 0 && { comments: this.#comments }),
    };
  }

  #readRun(run: XmlNode, around: Surroundings): void {
    const { story } = this.#state;
    const props = child(run, 'rPr');
    const font = story.styles.run(this.#font, this.#shownProperties(props));
    const text = this.#text;
    // Address and look are about to change, so text of the previous run has to be turned into runs
    // before.
    text.flush();
    text.address = runAddress(text.paragraph.address, this.#runs++);
    text.look = story.looks.of(font, this.#background);
    const style = valOf(props, 'rStyle');
    const change = child(props, 'rPrChange');
    // The font before a format change is resolved from the old properties upon the paragraph's
    // font, not upon the run's present font.
    const before = change && story.styles.run(this.#font, child(change, 'rPr'));
    const own: RunFields = {
      ...(style && { characterStyle: style }),
      ...(change &&
        before && {
          formatChange: { ...lookChangeOf(change), font: story.looks.of(before, this.#background).font },
        }),
    };
    for (const node of run.children) this.#readRunChild(node, own, around);
    // Text without an object behind it is still waiting after the last child and gets its marks
    // here.
    this.#flushRun(own, around);
  }

  /** The entries of a table of contents are links that don't look like any. */
  #shownProperties(props: XmlNode | undefined): XmlNode | undefined {
    const style = valOf(props, 'rStyle');
    if (!props || style === undefined || !this.#fields.isIn('TOC ')) return props;
    const { styles } = this.#state.story;
    if (valOf(styles.style(style, 'character'), 'name')?.toLowerCase() !== 'hyperlink') return props;
    // A copy without the style reference is given back; the node in the tree stays as it is, and
    // direct formatting of the run still counts.
    return { ...props, children: props.children.filter(each => each.name !== 'rStyle') };
  }

  /** Makes runs of the text read so far, marked by what is open now. */
  #flushRun(own: RunFields, around: Surroundings): void {
    const before = this.#text.runs.length;
    this.#text.fields = this.#runFields(own, around);
    this.#text.flush();
    const { runs } = this.#text;
    // If no run came of it, the fields aren't told that they ran, so their first-run marks wait
    // for the next text.
    if (runs.length === before) return;
    this.#onlyFirst(before);
    this.#fields.ran();
  }

  /** A field's own marks stand on the first run of its result, also where one text became several runs. */
  #onlyFirst(from: number): void {
    const { runs } = this.#text;
    // Starts behind the first new run: if runs 4, 5 and 6 were added, 4 keeps the field's code and
    // 5 and 6 lose it.
    for (let at = from + 1; at < runs.length; at++) {
      const {
        fieldCode: _code,
        fieldCodeNested: _nested,
        pageFieldPrimary: _page,
        pageFieldCode: _asked,
        styleReference: _style,
        missingReferencePrimary: _missing,
        missingReferenceResult: _result,
        ...rest
      } = runs[at]!;
      if (_code !== undefined) runs[at] = rest;
    }
  }

  #object(
    fields: RunFields & { readonly text?: string },
    own: RunFields,
    around: Surroundings,
    address?: string,
  ): void {
    // Waiting text goes in front of the object. The marks are asked for again afterwards, because
    // that text may already have been the field's first run.
    this.#flushRun(own, around);
    this.#text.fields = this.#runFields(own, around);
    this.#text.object(fields, address);
    this.#fields.ran();
  }

  #readRunChild(node: XmlNode, own: RunFields, around: Surroundings): void {
    // Comes before the checks below, as a field character must be seen within an instruction and
    // within a checkbox field too; otherwise neither could end.
    if (node.name === 'fldChar') {
      this.#readFieldCharacter(node, own, around);
      return;
    }
    const inCode = this.#fields.inCode;
    // Within an instruction, text is collected as code and everything else is dropped, so none of
    // it reaches the paragraph.
    if (inCode !== undefined) {
      if (node.name === 'instrText' || node.name === 'delInstrText' || node.name === 't') {
        const { font, fields } = this.#text.look;
        // The shift is the raised position with its sign turned, so a position of 3 gives -3; no
        // position counts as 0.
        const piece = { text: textContent(node), font, shift: -(fields.position ?? 0) };
        const { innermost } = this.#fields;
        if (innermost === inCode || !innermost) inCode.addCode(piece);
        else {
          // The text of a field within the instruction.
          inCode.pieces.push(piece);
          innermost.result += piece.text;
        }
      }
      return;
    }
    // The box is drawn when its field ends, so stored content in between is skipped.
    if (this.#fields.innermost?.checkbox?.size !== undefined) return;
    switch (node.name) {
      case 't':
      case 'delText':
        // Line ends in the file are no line ends of the text.
        this.#text.add(textContent(node).replace(/[\n\r\t]/g, ' '));
        break;
      case 'softHyphen': {
        const address = optionalHyphenAddress(this.#text.address);
        this.#object({ text: '\u00AD' }, own, around, address);
        break;
      }
      case 'ptab':
        this.#object({ text: '\t', positionalTab: positionalTab(node) }, own, around);
        break;
      // Page and column breaks become objects without width; any other break is a line end in the
      // text.
      case 'br': {
        const end = pageOrColumn(node);
        if (end) this.#object({ break: end, advance: 0 }, own, around);
        else this.#text.add('\n');
        break;
      }
      case 'sym':
        this.#readSymbol(node, own, around);
        break;
      case 'footnoteReference':
      case 'endnoteReference':
        this.#readNoteReference(node, own, around);
        break;
      case 'footnoteRef':
      case 'endnoteRef': {
        const display = this.#state.story.noteLabel ?? '';
        this.#object({ display }, own, around);
        break;
      }
      case 'pgNum':
        this.#object({ text: '', ...this.#pageNumber() }, own, around);
        break;
      case 'ruby':
        this.#readRubyText(node, around);
        break;
      // A sign stored as alternate content is read as text in its own face; anything else goes to
      // the reader of drawings.
      case 'AlternateContent': {
        const sign = storedSign(node);
        if (sign) this.#sign(sign.text, sign.family, own, around);
        else this.#readDrawn(node, own, around);
        break;
      }
      case 'drawing':
      case 'pict':
      case 'object':
        this.#readDrawn(node, own, around);
        break;
      default: {
        const text = runText(node);
        if (text !== undefined) this.#text.add(text);
      }
    }
  }

  #readDrawn(node: XmlNode, own: RunFields, around: Surroundings): void {
    // Text before the drawing has to stand in front of it, and the marks set next are for the runs
    // that the object reader adds.
    this.#flushRun(own, around);
    this.#text.fields = this.#runFields(own, around);
    this.#objects.read(node, this.#text, around.revision);
  }

  #pageNumber(): RunFields {
    // A field number is taken even when the story has no page fields and the result is empty.
    const id = this.#state.newField();
    return this.#state.story.pageFields
      ? { pageField: 'PAGE', pageFieldId: id, pageFieldPrimary: true, fieldId: id }
      : {};
  }

  #readSymbol(node: XmlNode, own: RunFields, around: Surroundings): void {
    const code = Number.parseInt(attr(node, 'char'), 16);
    // The code is hexadecimal: "2022" gives 8226, a bullet. Unreadable values are NaN and fail
    // both comparisons, and above 0x10ffff `fromCodePoint` would throw.
    if (code > 0 && code <= 0x10ffff)
      this.#sign(String.fromCodePoint(code), attrIfAny(node, 'font'), own, around);
  }

  /** Text in a face of its own, which is selected and deleted as one. */
  #sign(text: string, family: string | undefined, own: RunFields, around: Surroundings): void {
    const { look } = this.#text;
    // Flushed while the old look is still set, so that only the sign gets the other face. The look
    // is put back at the end for the text that follows.
    this.#flushRun(own, around);
    if (family) {
      const { story } = this.#state;
      this.#text.look = story.looks.of({ ...look.wordFont, family }, this.#background);
    }
    const display = drawnSymbols(text, this.#text.look.font);
    this.#object({ text, ...(display !== text && { display }) }, own, around);
    this.#text.look = look;
  }

  #readNoteReference(node: XmlNode, own: RunFields, around: Surroundings): void {
    const kind = node.name === 'footnoteReference' ? 'footnote' : 'endnote';
    const id = attr(node, 'id');
    const custom = attrIfAny(node, 'customMarkFollows');
    const ownMark = custom !== undefined && !isOff(custom);
    // With a mark of its own in the text behind it, the reference holds just a zero-width space.
    // Otherwise the label is looked up by a key such as "footnote:2", and is empty if none is
    // found.
    const label = ownMark ? '\u200b' : String(this.#state.lookUp('label', `${kind}:${id}`) ?? '');
    const address = noteReferenceAddress(this.#text.address, kind, id);
    this.#object({ noteReference: true, display: label }, own, around, address);
  }

  #readRubyText(node: XmlNode, around: Surroundings): void {
    const ruby = readRuby(node, this.#state.story, this.#font, this.#background);
    const base = child(node, 'rubyBase');
    // The base text is read as ordinary runs that all carry the ruby; without a base nothing is
    // added.
    if (base) this.#walk(base, { ...around, ruby });
  }

  #readFieldCharacter(node: XmlNode, own: RunFields, around: Surroundings): void {
    const type = attr(node, 'fldCharType');
    if (type === 'begin') {
      // Text before the field must become runs before it opens, or it would be marked as part of
      // it.
      this.#flushRun(own, around);
      const field = this.#newField();
      field.checkbox = formCheckboxSpec(node);
      field.dropDown = formDropDownText(node);
      this.#fields.begin(field);
      return;
    }
    const field = this.#fields.innermost;
    // A separator or end without an open field is ignored.
    if (field === undefined) return;
    if (type === 'separate') this.#separate(field);
    if (type !== 'end') return;
    // The last text of the result is flushed while the field is open; this also settles whether
    // the field has a result, which is asked next.
    this.#flushRun(own, around);
    if (field.checkbox?.size !== undefined && !field.hasResult) {
      field.separated = true;
      if (!this.#fields.inCode) this.#object({ formCheckbox: field.checkbox }, own, around);
    }
    this.#endField(around);
  }

  #readMathParagraph(node: XmlNode, around: Surroundings): void {
    const equations = node.children.filter(each => each.name === 'oMath');
    const stated = attr(child(child(node, 'oMathParaPr'), 'jc'), 'val');
    const align = stated === 'left' || stated === 'right' ? stated : undefined;
    for (const [index, equation] of equations.entries()) {
      // Line ends stand only between equations: three of them get two.
      if (index > 0) this.#object({ text: '\n' }, {}, around);
      this.#readMath(equation, true, around, align);
    }
  }

  #readMath(node: XmlNode, display: boolean, around: Surroundings, align?: 'left' | 'right'): void {
    this.#text.flush();
    const { looks } = this.#state.story;
    // Equations stand beside runs as well as within them, so the look starts from the paragraph's
    // font and not from the run read last.
    this.#text.look = looks.of(this.#font, this.#background);
    const font = { ...this.#text.look.font, family: 'Cambria Math' };
    const math = { node, display, ...(align && { align }), font };
    // Equations are numbered apart from runs, so their addresses don't depend on how many runs
    // come before.
    this.#object({ math }, {}, around, mathAddress(this.#text.paragraph.address, this.#equations++));
  }
}

/**
 * Unknown or absent values fall back to left alignment, relative to the margin; a leader of "none"
 * is left out.
 */
function positionalTab(node: XmlNode): WordTextRun['positionalTab'] {
  const alignment = attr(node, 'alignment');
  const leader = attr(node, 'leader', 'none');
  return {
    alignment: alignment === 'center' || alignment === 'right' ? alignment : 'left',
    relativeTo: attr(node, 'relativeTo') === 'indent' ? 'indent' : 'margin',
    ...(leader !== 'none' && { leader }),
  };
}

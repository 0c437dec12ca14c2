// Makes the format pane's fields for one element of a chart: switches, numbers, texts, choices.

import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import type { ShownScale } from '#charts/model/places.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { englishFormatCode, regionalFormatCode } from '#formats/number-format/regional-code.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { type FormatField, formatField } from '#pages/shared/objects/panes/section.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { tr } from '#types/tr.ts';

/**
 * Wraps one element of a chart and makes pane fields that show its values and write them back.
 * Each maker reads a key from `now`, turns it into what the field shows, and hands the field a
 * callback that ends in `change`, which sends an edit under the element's name to the editor's
 * host. Where a field is emptied, null is written, which leaves the value to the program or
 * removes it. Numbers, dates and format codes pass through the region's writing in both
 * directions. The tables of known fields let other modules list fields by the key that must be
 * present.
 */
type Key = keyof AnyChange;
/**
 * The value is what gets written, the label what is read. An empty value stands for null, as
 * `choice` turns it into that.
 */
export type Choices = readonly (readonly [value: string, label: string])[];

/**
 * Twelve significant digits hide the noise of binary fractions: 0.30000000000000004 becomes
 * '0.300000000000', then 0.3, and is shown as '0,3' where the region has a decimal comma.
 */
export const shownNumber = (value: number) =>
  String(Number(value.toPrecision(12))).replace('.', punctuationOf(region()).decimal);

/** As the region writes numbers; nothing for other texts. */
export const typedNumber = (text: string): number | undefined =>
  parseNumeric(text.trim(), 1900, region())?.value;

/** Programs refuse files with numbers beyond these. */
export const between = (least: number, most: number) => (value: number) =>
  Math.min(Math.max(value, least), most);

/** The chart itself has a height and other things by the same names, in the same form. */
export const idOf = (key: string) => `chart ${key}`;

/** Makes fields of one element; each changes one value of it. */
export class ElementFields {
  readonly editor: ChartEditor;
  readonly #element: ElementFacts;
  /**
   * Taken once when the object is made. An edit does not update it here, so fields for the new
   * state need a new object.
   */
  readonly now: AnyChange;

  constructor(editor: ChartEditor, element: ElementFacts) {
    this.editor = editor;
    this.#element = element;
    this.now = element.now;
  }

  /** Also of an element beside the chosen one. */
  change(label: string, change: AnyChange): void {
    // The edit holds just the given keys of just this element. The label goes along as the name of
    // the edit.
    this.editor.host.edit(label, { elements: { [this.#element.name]: change } });
  }

  /**
   * The cast switches off the check that the value fits the key, so each maker must itself send
   * the right type.
   */
  #take(label: string, key: Key) {
    return (value: unknown) => this.change(label, { [key]: value } as AnyChange);
  }

  /**
   * Asks for the key, not for a value: one that is null still counts, and its field is shown
   * empty.
   */
  has(key: Key): boolean {
    return key in this.now;
  }

  /**
   * Anything but true, including a missing value, is shown as off.
   */
  toggle(key: Key, label: string): FormatField {
    const value = this.now[key] === true;
    return formatField<boolean>({ id: idOf(key), label, kind: 'switch', value }, this.#take(label, key));
  }

  /**
   * A missing or null value leaves the field empty instead of showing 0. The range is handed to
   * the field as it is; nothing is clamped here.
   */
  number(key: Key, label: string, range: { least?: number; most?: number; unit?: string } = {}): FormatField {
    const value = typeof this.now[key] === 'number' ? (this.now[key] as number) : undefined;
    return formatField<number>(
      { id: idOf(key), label, kind: 'number', value, ...range },
      this.#take(label, key),
    );
  }

  /** What the program found for an axis. */
  #usual(key: Key): number | undefined {
    // The scale knows just some keys, which the cast hides; for others the result is undefined and
    // no usual value is shown.
    return this.editor.scale?.[key as keyof ShownScale];
  }

  /** Empty for the value that the program finds. */
  automatic(key: Key, label: string, within: (value: number) => number = value => value): FormatField {
    // Both null and undefined mean that nothing was set. The field is then empty and the program's
    // own value, if known, is given as the usual one.
    const value = this.now[key] as number | null | undefined;
    const usual = this.#usual(key);
    return formatField<string>(
      {
        id: idOf(key),
        label,
        kind: 'text',
        value: value == null ? '' : shownNumber(value),
        optional: true,
        ...(usual !== undefined && { usual: shownNumber(usual) }),
      },
      text => {
        // An empty text writes null and an unreadable one writes nothing. Limits apply to typed
        // numbers alone: with `between(1, 31_999)`, a typed 0 is written as 1.
        const number = typedNumber(text);
        if (text.trim() === '') this.#take(label, key)(null);
        else if (number !== undefined) this.#take(label, key)(within(number));
      },
    );
  }

  /** Likewise. */
  date(key: Key, label: string): FormatField {
    const value = this.now[key] as number | null | undefined;
    // The same day has a number 1462 lower when dates count from 1904, so showing and reading must
    // both follow this flag, or a date would shift by about four years.
    const { date1904 = false } = this.editor.facts ?? {};
    const shown = (date: number | null | undefined) =>
      date == null
        ? ''
        : withoutMarks(formatNumberValueWithFill(date, regionalDate(region()).date, { date1904 }));
    // Kept as literal types, so that `kind` stays 'text' and not just some string when the object
    // is spread.
    const field = { id: idOf(key), label, kind: 'text', optional: true } as const;
    return formatField<string>({ ...field, value: shown(value), usual: shown(this.#usual(key)) }, text => {
      // What is written is the date's number, not its text. A text that can't be read as a number
      // or date changes nothing.
      const typed = parseNumeric(text.trim(), date1904 ? 1904 : 1900, region());
      if (text.trim() === '') this.#take(label, key)(null);
      else if (typed) this.#take(label, key)(typed.value);
    });
  }

  /** Of texts, clockwise; empty for the one that the program finds. */
  get angle(): FormatField {
    // Clamped on writing: a typed 120 becomes 90.
    return this.automatic('rotation', tr('Angle'), between(-90, 90));
  }

  /**
   * An empty text is written as null. Giving a number of lines also makes the field wide.
   */
  text(key: Key, label: string, lines?: number): FormatField {
    const value = String(this.now[key] ?? '');
    return formatField<string>(
      { id: idOf(key), label, kind: 'text', value, optional: true, ...(lines && { lines, isWide: true }) },
      text => this.#take(label, key)(text || null),
    );
  }

  /** As the region writes it. */
  get numberFormat(): FormatField {
    // The element keeps the code in its English form. It is translated for showing and back for
    // writing, so the same file reads alike in each region.
    const label = tr('Number Format');
    const value = regionalFormatCode(this.now.numberFormat ?? '', region());
    return formatField<string>(
      { id: idOf('numberFormat'), label, kind: 'text', value, optional: true },
      text => this.#take(label, 'numberFormat')(text ? englishFormatCode(text, region()) : null),
    );
  }

  /** Cells, pointed at or typed, or numbers. */
  source(key: Key, label: string): FormatField {
    // A text that begins like a reference, with a letter, quote, dollar sign or underscore, gets
    // the equals sign that it lacks: 'Sheet1!A1' becomes '=Sheet1!A1'. Numbers such as '1' and
    // texts that already begin with '=' stay as typed, and an empty one becomes null.
    const value = String(this.now[key] ?? '');
    return formatField<string>(
      { id: idOf(key), label, kind: 'range', value, optional: true, written: reference => `=${reference}` },
      text => this.#take(label, key)(/^['$\p{L}_]/u.test(text) ? `=${text}` : text || null),
    );
  }

  /**
   * A missing value is shown as the empty choice, and choosing that one writes null. A list
   * without an empty entry therefore can't reset the value.
   */
  choice(key: Key, label: string, choices: Choices): FormatField {
    const list = choices.map(([value, name]) => ({ value, label: name }));
    return formatField<string>(
      { id: idOf(key), label, kind: 'choice', value: String(this.now[key] ?? ''), choices: list },
      value => this.#take(label, key)(value || null),
    );
  }
}

/**
 * The key is what the element must have, which need not be the key that the field changes: an axis
 * shows its minimum as a date when it has `baseUnit`. `fieldsOf` keeps the order of the table.
 */
export type KnownFields = readonly (readonly [key: Key, make: (fields: ElementFields) => FormatField])[];

/** Those that the element has. */
export const fieldsOf = (fields: ElementFields, known: KnownFields): readonly FormatField[] =>
  known.filter(([key]) => fields.has(key)).map(([, make]) => make(fields));

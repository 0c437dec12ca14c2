// Asks what slides, notes pages and handouts show at their edge: the date, their number, and texts.
import { Button, Checkbox, Field, Input, Radio, RadioGroup, Select, Tab } from '@fluentui/react-components';
import { useState } from 'react';
import { dateFieldChoices } from '#formats/dates/date-field-text.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { DialogTabs } from '#pages/shared/dialogs/dialog-tabs.tsx';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import {
  type FooterDate,
  type Footers,
  footerEdits,
  footerEditsOfAll,
  footersToChange,
  todaysDate,
} from '#pptx/edit/slides/footers.ts';
import { tr } from '#types/tr.ts';
import { tellLackingLayouts } from './footers.ts';
import { type PageFooters, pageFooterEdit, pageFootersOf } from './page-footers.ts';
import { allSlides } from './theme-scope.ts';

/**
 * Opens a dialog with two tabs, one for slides and one for notes pages and handouts, each with its
 * own draft. Nothing is written until a button is pressed; then both drafts may go into a single
 * edit. The fields hold no draft of their own: they show what they are given and report partial
 * changes, which the dialog merges. Throughout, undefined means that a part is switched off, while
 * an empty text means it is on but has no words yet.
 */
export function openFooterDialog(view: SlideRooms): void {
  const { slide } = view;
  if (slide) view.openDialog(() => <FooterDialog view={view} before={footersToChange(view.deck, slide)} />);
}

type Part = 'slides' | 'pages';

function FooterDialog({ view, before }: { readonly view: SlideRooms; readonly before: Footers }) {
  const [part, setPart] = useState<Part>('slides');
  const [shown, setShown] = useState(before);
  // Kept in state because pageFootersOf builds a new object on each call. Comparing with a fresh
  // one would make the pages look changed every time.
  const [pagesBefore] = useState(() => pageFootersOf(view));
  const [pages, setPages] = useState(pagesBefore);
  const isOfSlides = part === 'slides';
  /** The tab in front, and what was changed on the other one. */
  const write = (slides?: readonly number[]) => {
    // The tab in front is written even if nothing was touched, since pressing the button asks for
    // it. The other tab is written only if its draft was replaced.
    const writesSlides = isOfSlides || shown !== before;
    // Without a list of slides the edits are those for the whole deck. So if the slide fields were
    // changed and the button is pressed on the tab for pages, the change goes to all slides, not
    // to the selected ones.
    const ofSlides = slides ? footerEdits(view.deck, slides, shown) : footerEditsOfAll(view.deck, shown);
    const writesPages = !isOfSlides || pages !== pagesBefore;
    // Both parts go into one call under one name, so they are a single edit even when both tabs
    // were changed.
    const edits = [...(writesSlides ? ofSlides : []), ...(writesPages ? [pageFooterEdit(pages)] : [])];
    void view.edit(edits, { name: tr('Header and Footer') });
    // Layouts matter only to slides, so nothing is told when only the pages were written. A
    // missing list stands for all slides here as well.
    if (writesSlides) tellLackingLayouts(view, slides ?? allSlides(view), shown);
  };
  // This button stands beside the one that agrees and does not go through it, so it has to close
  // the dialog itself.
  const applyToAll = () => {
    view.openDialog(undefined);
    write();
  };
  // On the tab for slides there are two buttons, for the selected slides and for all. Pages have
  // no selection, so there the agreeing button itself applies to all and the second one is gone.
  return (
    <AskedDialog
      view={view}
      title={tr('Header and Footer')}
      agree={() => write(isOfSlides ? view.slideSelection : undefined)}
      agreeLabel={isOfSlides ? tr('Apply') : tr('Apply to All')}
      others={isOfSlides && <Button onClick={applyToAll}>{tr('Apply to All')}</Button>}
    >
      <DialogTabs front={part} turn={setPart}>
        <Tab value="slides">{tr('Slides')}</Tab>
        <Tab value="pages">{tr('Notes and Handouts')}</Tab>
      </DialogTabs>
      {isOfSlides ? (
        <SlideFields shown={shown} change={next => setShown({ ...shown, ...next })} />
      ) : (
        <PageFields shown={pages} change={next => setPages({ ...pages, ...next })} />
      )}
    </AskedDialog>
  );
}

interface FieldsOf<Shown> {
  readonly shown: Shown;
  /**
   * Takes only the fields that change, and the dialog spreads them over its draft. A field given
   * as undefined overwrites the old value, which is how a part is switched off.
   */
  readonly change: (next: Partial<Shown>) => void;
}

/**
 * The checkboxes compare with true because Fluent's checked value can also be 'mixed', which must
 * not end up in a field that is a plain boolean.
 */
function SlideFields({ shown, change }: FieldsOf<Footers>) {
  return (
    <>
      <DateFields date={shown.date} change={date => change({ date })} />
      <Checkbox
        label={tr('Slide Number')}
        checked={shown.number}
        onChange={(_, { checked }) => change({ number: checked === true })}
      />
      <TextField
        label={tr('Footer')}
        name={tr('Text of the Footer')}
        text={shown.text}
        change={text => change({ text })}
      />
      <Checkbox
        label={tr('Don’t Show on Title Slides')}
        checked={shown.notOnTitles}
        onChange={(_, { checked }) => change({ notOnTitles: checked === true })}
      />
    </>
  );
}

/**
 * The same parts as for slides, with a header in addition and without the choice about title
 * slides.
 */
function PageFields({ shown, change }: FieldsOf<PageFooters>) {
  return (
    <>
      <DateFields date={shown.date} change={date => change({ date })} />
      <TextField
        label={tr('Header')}
        name={tr('Text of the Header')}
        text={shown.header}
        change={header => change({ header })}
      />
      <Checkbox
        label={tr('Page Number')}
        checked={shown.number}
        onChange={(_, { checked }) => change({ number: checked === true })}
      />
      <TextField
        label={tr('Footer')}
        name={tr('Text of the Footer')}
        text={shown.text}
        change={text => change({ text })}
      />
    </>
  );
}

/**
 * The text itself says whether the box is checked, so tests have to compare with undefined.
 * Testing for an empty text instead would make the field vanish as soon as its last letter is
 * deleted. Unchecking drops the text, and checking again begins with an empty one.
 */
function TextField({
  label,
  name,
  text,
  change,
}: {
  readonly label: string;
  readonly name: string;
  readonly text: string | undefined;
  readonly change: (text: string | undefined) => void;
}) {
  return (
    <>
      <Checkbox
        label={label}
        checked={text !== undefined}
        onChange={(_, { checked }) => change(checked ? '' : undefined)}
      />
      {text !== undefined && (
        <Field label={name}>
          <Input value={text} onChange={(_, { value }) => change(value)} />
        </Field>
      )}
    </>
  );
}

/**
 * One value covers three states: undefined for no date, updates true for a date that follows the
 * day, and updates false for a fixed text. Going from one to another starts afresh, so a typed
 * text is gone after a switch to today's date and back.
 */
function DateFields({
  date,
  change,
}: {
  readonly date: FooterDate | undefined;
  readonly change: (date: FooterDate | undefined) => void;
}) {
  return (
    <>
      <Checkbox
        label={tr('Date')}
        checked={date !== undefined}
        onChange={(_, { checked }) => change(checked ? inShownLanguage() : undefined)}
      />
      {date && (
        <RadioGroup
          value={date.updates ? 'updates' : 'fixed'}
          onChange={(_, { value }) =>
            change(value === 'updates' ? inShownLanguage() : { updates: false, text: '' })
          }
        >
          <Radio value="updates" label={tr('Today’s Date')} />
          <Radio value="fixed" label={tr('Fixed')} />
        </RadioGroup>
      )}
      {date?.updates && <DateFormat date={date} change={change} />}
      {date?.updates === false && (
        <Field label={tr('Text of the Date')}>
          <Input value={date.text} onChange={(_, { value }) => change({ updates: false, text: value })} />
        </Field>
      )}
    </>
  );
}

/** As the list of languages shows it first; slides would take that of their own text. */
const inShownLanguage = (): FooterDate => ({ ...todaysDate, lang: languageChoices(undefined)[0]!.value });

/**
 * Narrowed to the date that updates, so that format and language can be read without asking again
 * which kind it is.
 */
type UpdatedDate = Extract<FooterDate, { readonly updates: true }>;

function DateFormat({
  date,
  change,
}: {
  readonly date: UpdatedDate;
  readonly change: (date: UpdatedDate) => void;
}) {
  // The choices are made once, from the language the date had at first, so the list stays as it is
  // while another language is picked from it.
  const [languages] = useState(() => languageChoices(date.lang));
  // A date without a language shows the first choice, but that is not written back. Changing only
  // the format leaves the language unset.
  const lang = date.lang ?? languages[0]!.value;
  return (
    <>
      <Field label={tr('Format')}>
        <Select value={date.type} onChange={(_, { value: type }) => change({ ...date, type })}>
          {dateFieldChoices(lang, new Date(), date.type).map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Language')}>
        <Select value={lang} onChange={(_, { value }) => change({ ...date, lang: value })}>
          {languages.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
    </>
  );
}

// Asks where a link leads: to an address, to a slide, from slide to slide, or to a custom show.
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import { type LinkScope, linkAround, linkKeys } from '#pages/slides/shapes/pointer/links.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { toldSlide } from '#pages/slides/stage/told-slide.ts';
import { replaceText } from '#pages/slides/typing/edit-lines.ts';
import { changeCharacters, formattedRange, textLookOf } from '#pages/slides/typing/text-format.ts';
import { isCaret, ordered, selectedText } from '#pages/slides/typing/text-range.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runsBetween } from '#pptx/edit/text/runs/line-runs.ts';
import { tr } from '#types/tr.ts';

type Jump = Extract<SlideLink, { readonly kind: 'jump' }>['jump'];

const jumps: readonly (readonly [Jump, string])[] = [
  ['nextslide', tr('Next Slide')],
  ['previousslide', tr('Previous Slide')],
  ['firstslide', tr('First Slide')],
  ['lastslide', tr('Last Slide')],
  ['lastslideviewed', tr('Last Slide Viewed')],
  ['endshow', tr('End of Slide Show')],
];

/** The link of the selected text, or else that of the selected shape. */
function currentLink(view: SlideTools, scope: LinkScope): SlideLink | undefined {
  const key = linkKeys[scope];
  if (!view.typing.open) return view.selected[0]?.[key];
  return (textLookOf(view)?.characters as Partial<Record<typeof key, SlideLink>> | undefined)?.[key];
}

/** A caret stands for the whole link around it, else for its word. */
function selectLinked(view: SlideTools, scope: LinkScope): void {
  const { selection } = view;
  const { open } = view.typing;
  if (!open || !isCaret(open.range)) return;
  const { paragraph, offset } = open.range.focus;
  const { start, end } = linkAround(open.lines[paragraph]!, offset, linkKeys[scope]) ?? {};
  const word = formattedRange(open);
  const [from, to] =
    start === undefined
      ? [word?.start, word?.end]
      : [
          { paragraph, offset: start },
          { paragraph, offset: end! },
        ];
  if (from && to) view.select({ ...selection, text: { anchor: from, focus: to } });
}

/** Text that a person wrote for the link takes the place of what is selected. */
function writeLinked(view: SlideTools, scope: LinkScope, text: string, link: SlideLink): void {
  const { open } = view.typing;
  if (!open) return;
  const look = { [linkKeys[scope]]: link } as Partial<CharacterLook>;
  view.typing.write(tr('Insert Link'), open, replaceText(open.lines, open.range, text, look));
}

/** What can be written anew: text within one paragraph, without equations or fields. */
function writableText({ typing: { open } }: SlideTools): string | undefined {
  if (!open) return undefined;
  const { start, end } = ordered(open.range);
  const runs = runsBetween(open.lines[start.paragraph]!, start.offset, end.offset);
  const isPlain = runs.every(({ equation, fieldType }) => equation === undefined && fieldType === undefined);
  return start.paragraph === end.paragraph && isPlain ? selectedText(open.lines, open.range) : undefined;
}

function setLink(view: SlideTools, scope: LinkScope, link: SlideLink | null): void {
  const name = link ? tr('Insert Link') : tr('Remove Link');
  const { slide, selected } = view;
  if (view.typing.open) {
    const look = { [linkKeys[scope]]: link ?? undefined };
    changeCharacters(view, name, () => look as Partial<CharacterLook>);
    return;
  }
  const operations = selected.map(
    ({ id }): DeckOperation => ({
      type: 'shape.hyperlink',
      slideIndex: slide?.index ?? 0,
      shapeId: String(id),
      scope,
      link,
    }),
  );
  void view.edit(operations, { name });
}

/** What is typed next goes on behind the link. */
function goBehind(view: SlideTools): void {
  const { open } = view.typing;
  if (!open) return;
  const { end } = ordered(open.range);
  view.select({ ...view.selection, text: { anchor: end, focus: end } });
}

/** Where a link can lead within the presentation; the texts stand for links in the list of the dialog. */
function placesOf({ editor }: SlideTools): readonly { readonly label: string; readonly link: SlideLink }[] {
  const { slides, customShows = [] } = editor.deck;
  return [
    ...slides.map(slide => ({
      label: toldSlide(slide),
      link: { kind: 'slide', slideIndex: slide.index } as const,
    })),
    ...jumps.map(([jump, label]) => ({ label, link: { kind: 'jump', jump } as const })),
    ...customShows.map(({ id, name }) => ({
      label: tr('Custom show: {name}', { name }),
      link: { kind: 'customShow', showId: id } as const,
    })),
  ];
}

/** `hover` links are followed by whoever points at them during a show. */
export function openLinkDialog(view: SlideTools, scope: LinkScope): void {
  selectLinked(view, scope);
  const text = writableText(view);
  const { tooltip = '', ...before }: Partial<SlideLink> = currentLink(view, scope) ?? {};
  const places = placesOf(view).map(({ label, link }) => ({ label, value: JSON.stringify(link) }));
  const value = JSON.stringify(before);
  openLink(
    view,
    {
      isNew: before.kind === undefined,
      address: before.kind === 'url' ? (before.url ?? '') : '',
      place: places.some(place => place.value === value) ? value : '',
      places,
      ...(text !== undefined && { text }),
      tip: tooltip,
    },
    ({ to, tip, text: shown }) => {
      const target: SlideLink = 'place' in to ? JSON.parse(to.place) : { kind: 'url', url: to.address };
      const link = { ...target, ...(tip && { tooltip: tip }) };
      const own =
        'place' in to
          ? places.find(({ value }) => value === to.place)?.label
          : to.address.replace(/^mailto:/, '');
      const written = shown || own;
      if (text !== undefined && written && written !== text) writeLinked(view, scope, written, link);
      else setLink(view, scope, link);
      goBehind(view);
    },
    () => {
      setLink(view, scope, null);
      goBehind(view);
    },
  );
}

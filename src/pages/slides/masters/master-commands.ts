// What can be done with masters and layouts; keys and menus of slides find it under their own names.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { AskedText } from '#pages/slides/masters/asked-text.tsx';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type LayoutPlaceholder, layoutPlaceholders } from '#pptx/edit/masters/layout-placeholder.ts';
import { tr } from '#types/tr.ts';
import { targetAt } from './master-deck.ts';
import { isUsedBySlides } from './master-mode.ts';

/**
 * The type demands a label for each kind, so a new kind of placeholder does not compile until it
 * is named here.
 */
const placeholderLabels: Readonly<Record<LayoutPlaceholder, string>> = {
  content: tr('Content'),
  text: tr('Text'),
  picture: tr('Picture'),
  chart: tr('Chart'),
  table: tr('Table'),
  media: tr('Media'),
};
export const placeholderCommands = layoutPlaceholders.map(kind => `placeholder.${kind}`);

/** The master of the layout in front, or the master itself. */
function masterInFront({ deck, slide }: SlideEditor): string {
  // When no entry has the path of what is in front, the first master stands in, so the deck needs
  // at least one.
  return deck.layouts.find(({ partPath }) => partPath === slide?.partPath)?.masterId ?? deck.masters[0]!.id;
}

/** What people call the master or layout in front. */
export const nameInFront = ({ deck, slide }: SlideEditor): string =>
  deck.layouts.find(({ partPath }) => partPath === slide?.partPath)?.layoutName ?? '';

/** Runs an operation that adds masters or layouts, and shows the new one. */
async function add(view: SlideEditor, operation: DeckOperation): Promise<void> {
  // The edit is not asked what it made. Instead, the paths from before are compared with those of
  // the deck afterwards, which is why `view.deck` is read again after the wait. If nothing new is
  // found, the view stays where it is.
  const before = new Set(view.deck.slides.map(({ partPath }) => partPath));
  await view.edit([operation]);
  const made = view.deck.slides.find(({ partPath }) => !before.has(partPath));
  if (made) view.showSlide(made.index);
}

/** The new one is selected, since it mostly gets its own place and size next. */
async function insertPlaceholder(view: SlideEditor, placeholder: LayoutPlaceholder): Promise<void> {
  const { width, height } = view.deck.dimensions;
  // Needs a master or layout in front; the commands are enabled only when there is one.
  const target = targetAt(view.deck, view.current)!;
  // Centered from side to side, as 30% stays free on each side. On a slide of 960 by 540, this is
  // 384 by 216 at 288, 189.
  const place = { left: width * 0.3, top: height * 0.35, width: width * 0.4, height: height * 0.4 };
  const before = new Set(view.slide?.shapes.map(({ id }) => id));
  await view.edit([{ type: 'layout.insertPlaceholder', slideIndex: 0, target, placeholder, ...place }]);
  // By the time the edit is done, something else may be in front. All shapes there would seem new,
  // so the path is compared first.
  const made =
    view.slide?.partPath === target.partPath && view.slide.shapes.find(({ id }) => !before.has(id));
  if (made) view.select({ shapes: [made.id] });
}

/** All masters, or the layouts beside the one in front. */
function siblingsOf({ deck, current }: SlideEditor): readonly string[] {
  const target = targetAt(deck, current);
  if (target?.kind === 'master') return deck.masters.map(({ id }) => id);
  const own = deck.layouts.find(({ partPath }) => partPath === target?.partPath)?.masterId;
  return deck.layouts
    .filter(({ masterId, partPath }) => masterId === own && partPath !== own)
    .map(({ partPath }) => partPath);
}

function move(view: SlideEditor, by: -1 | 1): void {
  const { deck, slide } = view;
  const target = targetAt(deck, view.current)!;
  const isMaster = target.kind === 'master';
  const paths = siblingsOf(view);
  const at = paths.indexOf(target.partPath);
  // Takes the path out and puts it back one place on. In a, b, c, moving b down leaves a, c and
  // inserts at 2, giving a, c, b. Moving up from place 0 would insert at −1, which counts from the
  // end, so `slide.up` must stay disabled there.
  const orderedPartPaths = paths.toSpliced(at, 1).toSpliced(at + by, 0, target.partPath);
  const type = isMaster ? 'presentation.reorderMasters' : 'master.reorderLayouts';
  void view.edit([{ type, slideIndex: 0, orderedPartPaths }]).then(() => {
    // The move changes the index but not the path, so the path is what finds the same master or
    // layout again.
    const next = view.deck.slides.find(({ partPath }) => partPath === slide?.partPath);
    if (next) view.showSlide(next.index);
  });
}

function rename(view: SlideEditor): void {
  const agree = (name: string) => {
    // Looked up only on agreeing, so the name goes to what is in front then, and to nothing if
    // there is no target.
    const target = targetAt(view.deck, view.current);
    if (target) void view.edit([{ type: 'master.rename', slideIndex: 0, target, name }]);
  };
  view.openDialog(() => AskedText({ view, title: tr('Rename'), before: nameInFront(view), agree }));
}

/** Adds something to the master in front. */
const addTo = (view: SlideEditor, operation: (partPath: string) => DeckOperation): Promise<void> =>
  add(view, operation(masterInFront(view)));

/**
 * The operation finds its part through `target`; the slide index is the same 0 in all operations
 * here.
 */
const master = (partPath: string) => ({ slideIndex: 0, target: { kind: 'master', partPath } }) as const;

async function deleteInFront({ view, target }: Facts): Promise<void> {
  if (!target) return;
  await view.edit([{ type: 'master.delete', slideIndex: 0, target }]);
  view.showSlide(view.current - 1);
}

/**
 * Worked out once for `now` and `run` alike. `siblings` and `place` come from the same list that
 * `move` reorders, so the limits that the commands check are the ones that `move` relies on.
 */
function masterFacts(view: SlideEditor) {
  const target = targetAt(view.deck, view.current);
  const siblings = siblingsOf(view);
  const place = siblings.indexOf(target?.partPath ?? '');
  return { view, target, siblings, place, enabled: target !== undefined && !view.readOnly };
}

type Facts = ReturnType<typeof masterFacts>;

export const masterCommands = commandTable(masterFacts, [
  {
    id: 'master.new',
    label: tr('Insert Slide Master'),
    icon: 'SlideAdd',
    // The master in front is both the target and the source of the new one. With a layout in
    // front, that is the layout's master.
    run: ({ view }) =>
      addTo(view, sourceMasterPath => ({
        type: 'master.create',
        ...master(sourceMasterPath),
        sourceMasterPath,
        name: tr('Custom Design'),
      })),
  },
  {
    id: 'slide.new',
    label: tr('Insert Layout'),
    icon: 'SlideLayout',
    shortcut: 'Mod+M',
    run: ({ view }) =>
      addTo(view, path => ({
        type: 'master.insertLayout',
        ...master(path),
        name: tr('Custom Layout'),
      })),
  },
  {
    id: 'slide.duplicate',
    label: tr('Duplicate Slide Master'),
    icon: 'SlideMultiple',
    shortcut: 'Mod+D',
    // Copies the whole master even when one of its layouts is in front, and names the copy after
    // that master.
    run: ({ view }) =>
      addTo(view, path => ({
        type: 'master.duplicate',
        ...master(path),
        name: tr('Copy of {name}', { name: view.deck.masters.find(({ id }) => id === path)?.name ?? '' }),
      })),
  },
  {
    id: 'slide.delete',
    label: tr('Delete'),
    icon: 'Delete',
    // The last master, or the last layout of a master, has to stay, and so does one that slides
    // use. That question goes to `view.editor.deck`, because the slides of `view.deck` are here
    // the masters and layouts themselves.
    now: ({ enabled, view, siblings }) => ({
      enabled:
        enabled && siblings.length > 1 && !isUsedBySlides(view.editor.deck, view.slide?.partPath ?? ''),
    }),
    run: deleteInFront,
  },
  { id: 'master.rename', label: tr('Rename…'), icon: 'Rename', run: ({ view }) => rename(view) },
  ...layoutPlaceholders.map(
    (kind): CommandRow<Facts> => ({
      id: `placeholder.${kind}`,
      label: placeholderLabels[kind],
      // Placeholders are inserted into layouts only.
      now: ({ enabled, target }) => ({ enabled: enabled && target?.kind !== 'master' }),
      run: ({ view }) => insertPlaceholder(view, kind),
    }),
  ),
  {
    id: 'slide.up',
    label: tr('Move Up'),
    shortcut: 'Mod+Shift+ArrowUp',
    now: ({ enabled, place }) => ({ enabled: enabled && place > 0 }),
    run: ({ view }) => move(view, -1),
  },
  {
    id: 'slide.down',
    label: tr('Move Down'),
    shortcut: 'Mod+Shift+ArrowDown',
    // With three siblings, places 0 and 1 can move down and place 2 cannot.
    now: ({ enabled, place, siblings }) => ({ enabled: enabled && place < siblings.length - 1 }),
    run: ({ view }) => move(view, 1),
  },
  {
    id: 'slide.previous',
    label: tr('Previous'),
    icon: 'ChevronUp',
    // Looking around does not depend on `enabled`, so it also works when the presentation is
    // read-only.
    now: ({ view }) => ({ enabled: view.current > 0 }),
    run: ({ view }) => view.showSlide(view.current - 1),
  },
  {
    id: 'slide.next',
    label: tr('Next'),
    icon: 'ChevronDown',
    now: ({ view }) => ({ enabled: view.current < view.count - 1 }),
    run: ({ view }) => view.showSlide(view.current + 1),
  },
]);

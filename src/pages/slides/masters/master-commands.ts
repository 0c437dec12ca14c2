// What can be done with masters and layouts; keys and menus of slides find it under their own names.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { AskedText } from '#pages/slides/masters/asked-text.tsx';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type LayoutPlaceholder, layoutPlaceholders } from '#pptx/edit/masters/layout-placeholder.ts';
import { tr } from '#types/tr.ts';
import { targetAt } from './master-deck.ts';
import { isUsedBySlides } from './master-mode.ts';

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
function masterInFront({ deck, slide }: SlidesView): string {
  return deck.layouts.find(({ partPath }) => partPath === slide?.partPath)?.masterId ?? deck.masters[0]!.id;
}

/** What people call the master or layout in front. */
export const nameInFront = ({ deck, slide }: SlidesView): string =>
  deck.layouts.find(({ partPath }) => partPath === slide?.partPath)?.layoutName ?? '';

/** Runs an operation that adds masters or layouts, and shows the new one. */
async function add(view: SlidesView, name: string, operation: DeckOperation): Promise<void> {
  const before = new Set(view.deck.slides.map(({ partPath }) => partPath));
  await view.edit(name, [operation]);
  const made = view.deck.slides.find(({ partPath }) => !before.has(partPath));
  if (made) view.showSlide(made.index);
}

function insertPlaceholder(view: SlidesView, placeholder: LayoutPlaceholder): void {
  const { width, height } = view.deck.dimensions;
  const target = targetAt(view.deck, view.current)!;
  const place = { left: width * 0.3, top: height * 0.35, width: width * 0.4, height: height * 0.4 };
  void view.edit(tr('Insert Placeholder'), [
    { type: 'layout.insertPlaceholder', slideIndex: 0, target, placeholder, ...place },
  ]);
}

/** All masters, or the layouts beside the one in front. */
function siblingsOf({ deck, current }: SlidesView): readonly string[] {
  const target = targetAt(deck, current);
  if (target?.kind === 'master') return deck.masters.map(({ id }) => id);
  const own = deck.layouts.find(({ partPath }) => partPath === target?.partPath)?.masterId;
  return deck.layouts
    .filter(({ masterId, partPath }) => masterId === own && partPath !== own)
    .map(({ partPath }) => partPath);
}

function move(view: SlidesView, by: -1 | 1): void {
  const { deck, slide } = view;
  const target = targetAt(deck, view.current)!;
  const isMaster = target.kind === 'master';
  const paths = siblingsOf(view);
  const at = paths.indexOf(target.partPath);
  const orderedPartPaths = paths.toSpliced(at, 1).toSpliced(at + by, 0, target.partPath);
  const type = isMaster ? 'presentation.reorderMasters' : 'master.reorderLayouts';
  void view.edit(tr('Move'), [{ type, slideIndex: 0, orderedPartPaths }]).then(() => {
    const next = view.deck.slides.find(({ partPath }) => partPath === slide?.partPath);
    if (next) view.showSlide(next.index);
  });
}

export const masterCommands: CommandArea = view => {
  const { deck, slide, readOnly, current, count } = view;
  const target = targetAt(deck, current);
  const enabled = target !== undefined && !readOnly;
  const isMaster = target?.kind === 'master';
  const isUsed = isUsedBySlides(view.editor.deck, slide?.partPath ?? '');
  const siblings = siblingsOf(view);
  const place = siblings.indexOf(target?.partPath ?? '');
  const at = { slideIndex: 0 };
  const name = nameInFront(view);
  const rename = (next: string) => {
    if (target) void view.edit(tr('Rename'), [{ type: 'master.rename', ...at, target, name: next }]);
  };
  return [
    command(
      'master.new',
      tr('Insert Slide Master'),
      () =>
        add(view, tr('Insert Slide Master'), {
          type: 'master.create',
          ...at,
          target: { kind: 'master', partPath: masterInFront(view) },
          sourceMasterPath: masterInFront(view),
          name: tr('Custom Design'),
        }),
      { icon: 'SlideAdd', enabled },
    ),
    command(
      'slide.new',
      tr('Insert Layout'),
      () =>
        add(view, tr('Insert Layout'), {
          type: 'master.insertLayout',
          ...at,
          target: { kind: 'master', partPath: masterInFront(view) },
          name: tr('Custom Layout'),
        }),
      { icon: 'SlideLayout', shortcut: 'Mod+M', enabled },
    ),
    command(
      'slide.duplicate',
      tr('Duplicate Slide Master'),
      () =>
        add(view, tr('Duplicate Slide Master'), {
          type: 'master.duplicate',
          ...at,
          target: { kind: 'master', partPath: masterInFront(view) },
          name: tr('Copy of {name}', {
            name: deck.masters.find(({ id }) => id === masterInFront(view))?.name ?? '',
          }),
        }),
      { icon: 'SlideMultiple', enabled },
    ),
    command(
      'slide.delete',
      tr('Delete'),
      async () => {
        if (!target) return;
        await view.edit(isMaster ? tr('Delete Slide Master') : tr('Delete Layout'), [
          { type: 'master.delete', ...at, target },
        ]);
        view.showSlide(current - 1);
      },
      { icon: 'Delete', enabled: enabled && !isUsed && siblings.length > 1 },
    ),
    command(
      'master.rename',
      tr('Rename…'),
      () => view.openDialog(() => AskedText({ view, title: tr('Rename'), before: name, agree: rename })),
      { icon: 'Rename', enabled },
    ),
    ...layoutPlaceholders.map(kind =>
      command(`placeholder.${kind}`, placeholderLabels[kind], () => insertPlaceholder(view, kind), {
        enabled: enabled && !isMaster,
      }),
    ),
    command('slide.up', tr('Move Up'), () => move(view, -1), {
      enabled: enabled && place > 0,
      shortcut: 'Mod+Shift+ArrowUp',
    }),
    command('slide.down', tr('Move Down'), () => move(view, 1), {
      enabled: enabled && place < siblings.length - 1,
      shortcut: 'Mod+Shift+ArrowDown',
    }),
    command('slide.previous', tr('Previous'), () => view.showSlide(current - 1), {
      icon: 'ChevronUp',
      enabled: current > 0,
    }),
    command('slide.next', tr('Next'), () => view.showSlide(current + 1), {
      icon: 'ChevronDown',
      enabled: current < count - 1,
    }),
  ];
};

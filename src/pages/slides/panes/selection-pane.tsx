// The selection pane: all shapes of the slide by name, the one in front first; they are chosen, hidden and reordered here.
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { diagramOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

/** How deep in groups a shape is. */
function depthOf(shapes: readonly SlideShape[], shape: SlideShape): number {
  // The group is looked for in the given list alone, so a shape whose group is not in it counts as
  // depth 0. A shape in a group within a group gives 2, which the pane indents by 8 + 14 * 2 = 36
  // pixels.
  const group = shapes.find(({ id }) => id === shape.parentGroupId);
  return group ? 1 + depthOf(shapes, group) : 0;
}

/**
 * Draws its rows from the view on each render and holds no state of its own. The name fields are
 * uncontrolled: the browser keeps what is typed until blur sends it to `rename`. Each field has
 * the shape's name as its key, so a name changed elsewhere, as by undo, makes a new field with the
 * new default value.
 */
export function SelectionPane({ view }: { readonly view: SlidesView }) {
  useStore(view);
  const { slide, selection, readOnly } = view;
  // Shapes for which `diagramOf` finds a diagram get no row; without a slide the list is empty.
  const shapes = slide?.shapes.filter(shape => !diagramOf(slide, shape)) ?? [];
  const rename = (shape: SlideShape, name: string) => {
    // Blur comes also when nothing was typed, so an empty or unchanged name makes no edit.
    if (name && name !== shape.name) update(view, shape, tr('Rename'), { name });
  };
  return (
    <div className="slide-pane">
      <div className="shape-order">
        {(['arrange.forward', 'arrange.backward'] as const).map(id => {
          const command = view.state().commands.get(id)!;
          return (
            <button
              key={id}
              type="button"
              className="ribbon-button"
              disabled={!command.enabled}
              title={command.label}
              aria-label={command.label}
              onClick={() => view.run(id)}
            >
              <Icon name={command.icon} />
            </button>
          );
        })}
      </div>
      <ul className="shape-list" aria-label={tr('Shapes')}>
        {shapes.toReversed().map(shape => (
          <li
            key={shape.id}
            data-selected={selection.shapes.includes(shape.id)}
            style={{ paddingInlineStart: 8 + 14 * depthOf(shapes, shape) }}
          >
            <input
              key={shape.name}
              defaultValue={shape.name}
              aria-label={tr('Name of {shape}', { shape: shape.name })}
              readOnly={readOnly}
              onFocus={() => view.select({ shapes: [shape.id] })}
              onBlur={event => rename(shape, event.target.value.trim())}
              onKeyDown={event => event.key === 'Enter' && event.currentTarget.blur()}
            />
            <button
              type="button"
              className="ribbon-button"
              disabled={readOnly}
              aria-pressed={!shape.hidden}
              aria-label={
                shape.hidden
                  ? tr('Show {shape}', { shape: shape.name })
                  : tr('Hide {shape}', { shape: shape.name })
              }
              onClick={() =>
                update(view, shape, shape.hidden ? tr('Show') : tr('Hide'), { hidden: !shape.hidden })
              }
            >
              <Icon name={shape.hidden ? 'EyeOff' : 'Eye'} />
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Sends one change of one shape as a single edit, under the name given. Only the properties in
 * `updates` are passed on, so hiding a shape does not send its name. The operation takes the id as
 * a string, whence the conversion.
 */
function update(
  view: SlidesView,
  { id }: SlideShape,
  name: string,
  updates: { readonly name?: string; readonly hidden?: boolean },
): void {
  const slideIndex = view.slide?.index ?? 0;
  void view.edit(name, [{ type: 'shape.update', slideIndex, shapeId: String(id), updates }]);
}

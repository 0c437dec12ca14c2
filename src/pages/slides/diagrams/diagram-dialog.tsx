// Asks what a diagram says and how it is laid out.
import { Field, Select, Textarea } from '@fluentui/react-components';
import { type KeyboardEvent, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DiagramItem } from '#smartart/create/diagram-items.ts';
import { diagramLayouts } from '#smartart/create/layouts.ts';
import { tr } from '#types/tr.ts';
import { DiagramPreview } from './diagram-preview.tsx';
import { indented, outlineItems, outlineText } from './outline-text.ts';

export interface AskedDiagram {
  readonly items: readonly DiagramItem[];
  /** Nothing for the layout that the diagram has, where it is none of ours. */
  readonly layoutId?: string;
}

interface DiagramDialogProps {
  readonly view: SlidesView;
  /**
   * Left out for a new diagram, which then begins with the example lines and the first layout of
   * the list.
   */
  readonly before?: AskedDiagram;
  readonly agree: (asked: AskedDiagram) => Promise<void>;
}

const examples = () => [1, 2, 3].map(number => ({ level: 0, text: tr('Text {number}', { number }) }));

/**
 * The text is what a person edits, and the items are read from it on each render. Preview,
 * validity and the final answer thus agree with each other, and no second copy has to be kept in
 * step.
 */
export function DiagramDialog({ view, before, agree }: DiagramDialogProps) {
  const [text, setText] = useState(() => outlineText(before?.items ?? examples()));
  // Tells whether the present layout is one that the list offers. If a diagram has another one,
  // the list gets the extra entry 'As it is' and starts there; agreeing then leaves `layoutId`
  // out.
  const known = diagramLayouts.some(({ id }) => id === before?.layoutId);
  const [layoutId, setLayoutId] = useState(
    before && !known ? '' : (before?.layoutId ?? diagramLayouts[0]!.id),
  );
  const items = outlineItems(text, before?.items);
  // Undefined while 'As it is' is chosen, and there is no preview then, as no definition is at
  // hand to draw from.
  const layout = diagramLayouts.find(({ id }) => id === layoutId);
  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // Enter begins a line here, and Tab moves lines below others; Escape leads out.
    if (event.key === 'Enter') event.stopPropagation();
    // Tab together with Ctrl or Alt keeps its usual meaning.
    if (event.key !== 'Tab' || event.ctrlKey || event.altKey) return;
    // Otherwise the browser would move the focus to the next field.
    event.preventDefault();
    event.stopPropagation();
    const area = event.currentTarget;
    // Shift turns the direction around: Tab moves the selected lines in, Shift+Tab moves them out.
    // The answer also says where the selection lies afterwards, as the text before it may have
    // grown or shrunk.
    const edited = indented({ text, start: area.selectionStart, end: area.selectionEnd }, !event.shiftKey);
    setText(edited.text);
    // The new text reaches the field when React has rendered, and the browser may move the caret
    // then. Setting the selection a frame later puts it back on the same lines. `area` is kept
    // from before, because the event's `currentTarget` is cleared once the event is over.
    requestAnimationFrame(() => area.setSelectionRange(edited.start, edited.end));
  };
  return (
    <AskedDialog
      view={view}
      title={tr('SmartArt')}
      width={560}
      valid={items.length > 0}
      agree={() => agree({ items, ...(layoutId && { layoutId }) })}
    >
      <Field label={tr('Layout')}>
        <Select value={layoutId} onChange={(_, { value }) => setLayoutId(value)}>
          {before && !known && <option value="">{tr('As it is')}</option>}
          {diagramLayouts.map(({ id, label }) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Text')} hint={tr('A line for each shape. Tab moves a line below the one above it.')}>
        <Textarea rows={7} value={text} onChange={(_, { value }) => setText(value)} onKeyDown={press} />
      </Field>
      {layout && items.length > 0 && <DiagramPreview layout={layout} items={items} />}
    </AskedDialog>
  );
}

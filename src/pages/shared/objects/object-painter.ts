// The format painter while objects are selected: the look of the first one goes to those that are selected next.
import type { Outline } from '#drawing/model/paint.ts';
import type { OutlineChange } from '#drawing/write/outline.ts';
import { doubleClickMs } from '#pages/shared/surface/last-input.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import { paintedObjects } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';
import { formatSelected } from './commands/look-commands.ts';
import type { ObjectEditor } from './object-editor.ts';

interface Brush {
  readonly look: FormatChange;
  /** What was selected when the brush was taken, or painted last. */
  readonly from: string;
  readonly taken: number;
  readonly stays: boolean;
}

export class ObjectPainter {
  readonly #editor: ObjectEditor;
  #brush: Brush | undefined;

  constructor(editor: ObjectEditor) {
    this.#editor = editor;
  }

  get isPainting(): boolean {
    return this.#brush !== undefined;
  }

  /** Takes the brush, or puts it back. Taken twice in a moment, it stays until somebody puts it back. */
  toggle(): void {
    const brush = this.#brush;
    const now = performance.now();
    if (brush && !brush.stays && now - brush.taken < doubleClickMs) this.#brush = { ...brush, stays: true };
    else if (brush) this.#brush = undefined;
    else {
      const [first] = paintedObjects(this.#editor.objects(), this.#editor.selected());
      if (first) this.#brush = { look: lookOf(first.format), from: this.#selected, taken: now, stays: false };
    }
    this.#editor.changed();
  }

  /** Answers whether there was anything to stop. */
  stop(): boolean {
    const was = this.isPainting;
    this.#brush = undefined;
    if (was) this.#editor.changed();
    return was;
  }

  /** Call it when the selection may be another one. */
  paint(): void {
    const brush = this.#brush;
    const selected = this.#selected;
    if (!brush || selected === '' || selected === brush.from) return;
    this.#brush = brush.stays ? { ...brush, from: selected } : undefined;
    formatSelected(this.#editor, tr('Format Painter'), brush.look);
  }

  get #selected(): string {
    return this.#editor
      .selected()
      .map(({ id }) => id)
      .join(' ');
  }
}

/** What an object doesn't have goes from the painted one, too. */
function lookOf(format: ObjectFormat): FormatChange {
  const { fill, outline, threeD = null } = format;
  const effects = [
    'shadow',
    'innerShadow',
    'presetShadow',
    'glow',
    'reflection',
    'softEdgeRadiusPt',
  ] as const;
  return {
    // A picture belongs to its own shape.
    ...(fill?.type !== 'picture' && { fill: fill ?? { type: 'none' } }),
    outline: outline && !outline.none ? { none: null, ...lineOf(outline) } : { none: true },
    ...Object.fromEntries(effects.map(key => [key, format[key] ?? null])),
    threeD,
  };
}

/** Its ends belong to the line itself. */
const lineOf = ({ color, widthPt, gradientStops, gradientAngle, ...form }: Outline): OutlineChange => ({
  ...(color !== undefined && { color }),
  ...(widthPt !== undefined && { widthPt }),
  ...(gradientStops && { gradientStops }),
  ...(gradientAngle !== undefined && { gradientAngle }),
  dashStyle: form.dashStyle ?? null,
  customDash: form.customDash ?? null,
  compound: form.compound ?? null,
  lineCap: form.lineCap ?? null,
  lineJoin: form.lineJoin ?? null,
});

// The format pane: size, place and look of the selected shape by numbers.
import { Checkbox, Textarea } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { useStore } from '#pages/shared/store.ts';
import { updateShapes } from '#pages/slides/commands/shapes/shape-commands.ts';
import { frameOf, placeOperations, withMoved } from '#pages/slides/shapes/frames.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';
import { Section, ValueField } from './fields.tsx';
import { readLength, shownLength } from './measures.ts';
import { ShadowFields } from './shadow-fields.tsx';

type Box = Pick<ReturnType<typeof frameOf>, 'x' | 'y' | 'width' | 'height' | 'rotation'>;

/**
 * Handles exactly one shape: with none or several selected only the prompt shows. The fieldset is
 * keyed by the shape's id, so another selection mounts new fields, and text half typed for one
 * shape can't be taken for the next.
 */
export function FormatPane({ view }: { readonly view: SlidesView }) {
  useStore(view);
  const { selected, readOnly } = view;
  const [shape] = selected;
  if (!shape || selected.length > 1)
    return <p className="slide-pane">{tr('Select one shape to format it.')}</p>;
  return (
    <fieldset className="slide-pane" disabled={readOnly} key={shape.id}>
      <PlaceFields view={view} shape={shape} />
      <LookFields view={view} shape={shape} />
      {shape.shadow && <ShadowFields view={view} shadow={shape.shadow} />}
      {shape.textEditable && <TextFields view={view} shape={shape} />}
      <AltText view={view} shape={shape} />
    </fieldset>
  );
}

interface FieldsProps {
  readonly view: SlidesView;
  readonly shape: SlideShape;
}

function PlaceFields({ view, shape }: FieldsProps) {
  const frame = frameOf(shape);
  const keepsRatio = shape.locks?.aspect === true;
  // Lays the change over the present frame and works out the whole slide after the move. The
  // operations are made from the slides before and after, and the same result goes along as
  // `foreseen`, so both describe one move.
  const place = (change: Partial<Box>) => {
    const { slide } = view;
    if (!slide) return;
    const after = withMoved(slide, new Map([[shape.id, { from: frame, to: { ...frame, ...change } }]]));
    void view.edit(tr('Size and Position'), placeOperations(slide, after, [shape.id]), {
      foreseen: view.withSlide(after),
    });
  };
  const length = (key: 'x' | 'y' | 'width' | 'height', label: string) => (
    <ValueField
      label={label}
      shown={shownLength(frame[key])}
      take={text => {
        const value = readLength(text);
        // Left and top may be zero or negative, but a side must be longer than zero. False makes
        // the field show its former text again.
        if (value === undefined || (value <= 0 && (key === 'width' || key === 'height'))) return false;
        // With a locked ratio the other side grows by the same factor: 200 by 100 with a typed
        // width of 300 gives 1.5, hence a height of 150. A side of 0 is divided as 1 to keep the
        // factor finite.
        const scale = value / (frame[key] || 1);
        if (keepsRatio && key === 'width') place({ width: value, height: frame.height * scale });
        else if (keepsRatio && key === 'height') place({ width: frame.width * scale, height: value });
        else place({ [key]: value });
        return true;
      }}
    />
  );
  return (
    <Section title={tr('Size and Position')}>
      {length('width', tr('Width'))}
      {length('height', tr('Height'))}
      {length('x', tr('From Left'))}
      {length('y', tr('From Top'))}
      {!shape.tableData && (
        <ValueField
          label={tr('Rotation')}
          shown={`${Math.round(frame.rotation)}°`}
          take={text => {
            const rotation = Number.parseFloat(text.replace(',', '.'));
            if (!Number.isFinite(rotation)) return false;
            // Brings the angle into 0 up to but not including 360. The second step is needed
            // because a remainder keeps its sign: -90 stays -90, then becomes 270, while 450
            // becomes 90.
            place({ rotation: ((rotation % 360) + 360) % 360 });
            return true;
          }}
        />
      )}
      <Checkbox
        label={tr('Lock Aspect Ratio')}
        checked={keepsRatio}
        onChange={(_, { checked }) =>
          change(view, shape, tr('Lock Aspect Ratio'), { aspectRatioLocked: checked === true })
        }
      />
    </Section>
  );
}

function change(view: SlidesView, shape: SlideShape, name: string, updates: ShapeUpdate): void {
  const slideIndex = view.slide?.index ?? 0;
  void view.edit(name, [{ type: 'shape.update', slideIndex, shapeId: String(shape.id), updates }]);
}

function LookFields({ view, shape }: FieldsProps) {
  const opacity = view.state().commands.get('shape.opacity');
  const { outline } = shape;
  if (shape.tableData || shape.shapeType === 'GROUP') return null;
  return (
    <Section title={tr('Fill and Line')}>
      {opacity?.enabled && (
        <ValueField
          label={tr('Transparency')}
          shown={`${opacity.value} %`}
          take={text => {
            const percent = Number.parseFloat(text.replace(',', '.'));
            // Written as a negated range so that text without a number fails too: NaN is neither
            // at least 0 nor at most 100.
            if (!(percent >= 0 && percent <= 100)) return false;
            void opacity.run(String(percent));
            return true;
          }}
        />
      )}
      <ValueField
        label={tr('Line Width')}
        shown={outline?.none || !outline ? tr('None') : `${outline.widthPt ?? 0.75} pt`}
        take={text => {
          const widthPt = Number.parseFloat(text.replace(',', '.'));
          if (!(widthPt >= 0 && widthPt <= 1584)) return false;
          updateShapes(view, tr('Line Weight'), { outline: { widthPt } });
          return true;
        }}
      />
    </Section>
  );
}

/**
 * Each key names both the shape's field that is read and the property of the update that is
 * written, so the two must stay alike.
 */
const sides = [
  ['marginLeftPt', tr('Left Margin')],
  ['marginRightPt', tr('Right Margin')],
  ['marginTopPt', tr('Top Margin')],
  ['marginBottomPt', tr('Bottom Margin')],
] as const;

function TextFields({ view, shape }: FieldsProps) {
  return (
    <Section title={tr('Text Box')}>
      {sides.map(([key, label]) => (
        <ValueField
          key={key}
          label={label}
          shown={shownLength(shape[key] * pixelsPerPoint)}
          take={text => {
            // Margins are kept in points while measures count in pixels, so the value is converted
            // for showing and back again for the update. Zero is allowed here.
            const value = readLength(text);
            if (value === undefined || value < 0) return false;
            change(view, shape, tr('Text Margins'), { [key]: value * pointsPerPixel });
            return true;
          }}
        />
      ))}
      <Checkbox
        label={tr('Wrap Text in Shape')}
        checked={shape.wordWrap !== false}
        onChange={(_, { checked }) => change(view, shape, tr('Wrap Text'), { wordWrap: checked === true })}
      />
    </Section>
  );
}

function AltText({ view, shape }: FieldsProps) {
  const [text, setText] = useState(shape.descr ?? '');
  // Follows a description changed elsewhere while the same shape stays selected, as the key of the
  // fieldset doesn't change then.
  useEffect(() => setText(shape.descr ?? ''), [shape.descr]);
  return (
    <Section title={tr('Alternative Text')}>
      <Textarea
        aria-label={tr('Alternative Text')}
        value={text}
        onChange={(_, { value }) => setText(value)}
        onBlur={() => {
          // Leaving the field without a change makes no edit; emptied text is written as null
          // rather than as an empty string.
          if (text !== (shape.descr ?? ''))
            change(view, shape, tr('Alternative Text'), { altText: text || null });
        }}
      />
    </Section>
  );
}

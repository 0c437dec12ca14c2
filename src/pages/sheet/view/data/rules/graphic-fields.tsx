// The fields of color scales, data bars and icon sets: presets, and where each color or icon begins.
import { Checkbox, Field, Input } from '@fluentui/react-components';
import { Choices } from '#pages/shared/dialogs/choices.tsx';
import { ColorField } from '#pages/shared/pickers/color-field.tsx';
import { colorName } from '#pages/shared/pickers/color-name.ts';
import { tr } from '#types/tr.ts';
import type { GraphicRule, NewStop, StopType } from '#xlsx/edit/data/rules/new-rule.ts';
import { IconSample } from './icon-sample.tsx';

/**
 * The order is that of the choices on screen. The lowest and the highest value need no text beside
 * them; the other four do.
 */
const stopTypes: readonly (readonly [StopType, string])[] = [
  ['min', tr('Lowest value')],
  ['max', tr('Highest value')],
  ['num', tr('Number')],
  ['percent', tr('Percent')],
  ['percentile', tr('Percentile')],
  ['formula', tr('Formula')],
];

/** Bars begin at zero unless somebody wants it otherwise. */
const barStops: typeof stopTypes = [['auto', tr('Automatic')], ...stopTypes];

/**
 * Builds a scale from its colors, lowest first. Three colors give min, the 50th percentile and
 * max; two give just min and max. Further colors in between would all land on the 50th percentile,
 * so presets have two or three.
 */
const scaleOf = (...colors: string[]): GraphicRule => ({
  kind: 'scale',
  stops: colors.map((color, at) => {
    if (at === 0) return { type: 'min', text: '', color };
    return at === colors.length - 1
      ? { type: 'max', text: '', color }
      : { type: 'percentile', text: '50', color };
  }),
});

/**
 * The first one is also what a new color scale begins with, so a change of order changes that
 * default.
 */
const scales = [
  scaleOf('#F8696B', '#FFEB84', '#63BE7B'),
  scaleOf('#63BE7B', '#FFEB84', '#F8696B'),
  scaleOf('#F8696B', '#FFFFFF', '#5A8AC6'),
  scaleOf('#FFFFFF', '#F8696B'),
  scaleOf('#FFFFFF', '#63BE7B'),
  scaleOf('#63BE7B', '#FFEF9C'),
] as const;

/** Each color fading out and as it is. */
const barColors = ['#638EC6', '#63C384', '#FF555A', '#FFB628', '#008AEF', '#D6007B'] as const;
/**
 * Six gradients come first, then the same six colors solid. The entries carry the property names
 * of a rule, because a click spreads them into it.
 */
const bars = [false, true].flatMap(isSolid => barColors.map(color => ({ color, isSolid })));

/**
 * The name has to begin with the number of icons: both the thresholds and the samples on the
 * buttons are counted from it.
 */
const iconSets = [
  ['3Arrows', tr('3 arrows')],
  ['3ArrowsGray', tr('3 gray arrows')],
  ['3TrafficLights1', tr('3 traffic lights')],
  ['3Signs', tr('3 signs')],
  ['3Symbols', tr('3 symbols')],
  ['3Flags', tr('3 flags')],
  ['4Arrows', tr('4 arrows')],
  ['4ArrowsGray', tr('4 gray arrows')],
  ['4RedToBlack', tr('Red to black')],
  ['4Rating', tr('4 bars')],
  ['4TrafficLights', tr('4 traffic lights')],
  ['5Arrows', tr('5 arrows')],
  ['5ArrowsGray', tr('5 gray arrows')],
  ['5Rating', tr('5 bars')],
  ['5Quarters', tr('5 quarters')],
] as const;

/**
 * Spreads the thresholds evenly in percent, beginning at 0: “3Arrows” gives 0, 33 and 67,
 * “4Rating” gives 0, 25, 50 and 75, “5Quarters” gives 0, 20, 40, 60 and 80.
 */
const iconsOf = (set: string): GraphicRule => {
  // Parsing stops at the first character that isn't a digit, so “3TrafficLights1” gives 3.
  const count = Number.parseInt(set, 10);
  const stops = Array.from({ length: count }, (_, at) => ({
    type: 'percent' as const,
    text: String(Math.round((at * 100) / count)),
  }));
  return { kind: 'icons', set, stops, reversed: false, showsValue: true };
};

/** What a new rule of the kind begins with. */
export const firstGraphic: { readonly [Kind in GraphicRule['kind']]: GraphicRule } = {
  scale: scales[0],
  bar: {
    kind: 'bar',
    color: '#638EC6',
    showsValue: true,
    stops: [
      { type: 'auto', text: '' },
      { type: 'auto', text: '' },
    ],
  },
  icons: iconsOf('3Arrows'),
};

/**
 * Looks just for missing text, and spaces count as missing. Whether a number or formula makes
 * sense isn't judged here.
 */
export const isGraphicComplete = ({ stops }: GraphicRule): boolean =>
  stops.every(({ type, text }) => isPlainStop(type) || text.trim() !== '');

/**
 * These take their value from the cells or are automatic, so they have no text to fill in.
 * StopFields hides its input by the same test; were the two to differ, a rule could stay
 * incomplete without a field to complete it.
 */
const isPlainStop = (type: StopType) => type === 'auto' || type === 'min' || type === 'max';

/**
 * The fields hold no state of their own: whatever changes, a whole new rule goes to set, and the
 * old one is left untouched.
 */
interface FieldProps<Rule extends GraphicRule = GraphicRule> {
  readonly rule: Rule;
  readonly set: (rule: GraphicRule) => void;
}

/**
 * The kind narrows the rule to what the fields below expect. All three kinds return, so a new one
 * needs its case here.
 */
export function GraphicFields({ rule, set }: FieldProps) {
  switch (rule.kind) {
    case 'scale':
      return <ScaleFields rule={rule} set={set} />;
    case 'bar':
      return <BarFields rule={rule} set={set} />;
    case 'icons':
      return <IconFields rule={rule} set={set} />;
  }
}

function ScaleFields({ rule, set }: FieldProps<Extract<GraphicRule, { kind: 'scale' }>>) {
  const { stops } = rule;
  // Merges into the one stop at this place and keeps the others, so a new color leaves the type
  // and text of its stop alone.
  const change = (at: number, next: Partial<(typeof stops)[number]>) =>
    set({ ...rule, stops: stops.map((stop, index) => (index === at ? { ...stop, ...next } : stop)) });
  return (
    <>
      <div className="rule-scales">
        {scales.map(scale => {
          // The presets are typed as any graphic rule, whose stops may lack a color; the check
          // satisfies the types and drops none here.
          const shown = scale.stops.flatMap(stop => ('color' in stop ? stop.color : []));
          // One string serves as key, as color list of the gradient and for comparing. As it holds
          // colors alone, a preset stays pressed when the person moves its stops; a click on it
          // brings its own stops back.
          const colors = shown.join();
          return (
            <button
              key={colors}
              type="button"
              aria-pressed={colors === stops.map(({ color }) => color).join()}
              aria-label={shown.map(colorName).join(', ')}
              style={{ background: `linear-gradient(90deg, ${colors})` }}
              onClick={() => set(scale)}
            />
          );
        })}
      </div>
      {stops.map((stop, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: stops are told apart by their place alone
        <div key={at} className="condition-row">
          <StopFields stop={stop} change={next => change(at, next)} />
          <ColorField label={tr('Color')} value={stop.color} choose={color => change(at, { color })} />
        </div>
      ))}
    </>
  );
}

function BarFields({ rule, set }: FieldProps<Extract<GraphicRule, { kind: 'bar' }>>) {
  // A rule may come without isSolid and then counts as a gradient, as the one that new bars begin
  // with does.
  const { stops, color, showsValue, isSolid = false } = rule;
  const change = (at: number, next: Partial<NewStop>) =>
    set({ ...rule, stops: stops.map((stop, index) => (index === at ? { ...stop, ...next } : stop)) });
  // A preset sets color and fill and keeps the stops and whether values are shown, unlike the
  // scales, which replace the whole rule.
  return (
    <>
      <div className="rule-scales rule-bars">
        {bars.map(bar => (
          <button
            key={`${bar.color} ${bar.isSolid}`}
            type="button"
            aria-pressed={bar.color === color && bar.isSolid === isSolid}
            aria-label={`${bar.isSolid ? tr('Solid Fill') : tr('Gradient Fill')}, ${colorName(bar.color)}`}
            style={{
              background: `linear-gradient(90deg, ${bar.color}, ${bar.isSolid ? bar.color : '#FFFFFF'})`,
            }}
            onClick={() => set({ ...rule, ...bar })}
          />
        ))}
      </div>
      {stops.map((stop, at) => (
        <Field key={at === 0 ? 'low' : 'high'} label={at === 0 ? tr('Shortest bar') : tr('Longest bar')}>
          <div className="condition-row">
            <StopFields stop={stop} change={next => change(at, next)} choices={barStops} />
          </div>
        </Field>
      ))}
      <div className="rule-color">
        {tr('Color')}
        <ColorField label={tr('Color')} value={color} choose={chosen => set({ ...rule, color: chosen })} />
      </div>
      <Checkbox
        label={tr('Gradient Fill')}
        checked={!isSolid}
        onChange={(_, { checked }) => set({ ...rule, isSolid: checked !== true })}
      />
      <Checkbox
        label={tr('Show bars only')}
        checked={!showsValue}
        onChange={(_, { checked }) => set({ ...rule, showsValue: checked !== true })}
      />
    </>
  );
}

function IconFields({ rule, set }: FieldProps<Extract<GraphicRule, { kind: 'icons' }>>) {
  const { set: name, stops, reversed, showsValue } = rule;
  // Reversing swaps the icons and not the thresholds: with three stops, stop 0 shows icon 2, stop
  // 1 keeps icon 1 and stop 2 shows icon 0.
  const iconAt = (at: number) => (reversed ? stops.length - 1 - at : at);
  const change = (at: number, next: Partial<NewStop>) =>
    set({ ...rule, stops: stops.map((stop, index) => (index === at ? { ...stop, ...next } : stop)) });
  // Another set begins with its own even thresholds, since the number of stops may differ, but
  // keeps the two checkboxes. The rows run from the highest threshold down; each stop is paired
  // with its index before the reversal, so that a change still reaches the right one. The lowest
  // has no field, as it takes whatever the others leave.
  return (
    <>
      <div className="icon-sets">
        {iconSets.map(([each, label]) => (
          <button
            key={each}
            type="button"
            aria-pressed={each === name}
            aria-label={label}
            onClick={() => set({ ...iconsOf(each), showsValue, reversed } as GraphicRule)}
          >
            {Array.from({ length: Number.parseInt(each, 10) }, (_, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: an icon is its place in the set
              <IconSample key={place} set={each} place={place} />
            ))}
          </button>
        ))}
      </div>
      {stops
        .map((stop, at) => ({ stop, at }))
        .toReversed()
        .map(({ stop, at }) => (
          <div key={at} className="condition-row">
            <IconSample set={name} place={iconAt(at)} />
            {at === 0 ? (
              <span>{tr('for all others')}</span>
            ) : (
              <>
                <span>{tr('from')}</span>
                <StopFields stop={stop} change={next => change(at, next)} />
              </>
            )}
          </div>
        ))}
      <Checkbox
        label={tr('Reverse the icons')}
        checked={reversed}
        onChange={(_, { checked }) => set({ ...rule, reversed: checked === true })}
      />
      <Checkbox
        label={tr('Show icons only')}
        checked={!showsValue}
        onChange={(_, { checked }) => set({ ...rule, showsValue: checked !== true })}
      />
    </>
  );
}

/**
 * Reports just the property that changed, and the caller merges it. So the text outlives a change
 * of type: from “Number” with 10 to “Lowest value” and back, the 10 is there again.
 */
function StopFields({
  stop: { type, text },
  change,
  choices = stopTypes,
}: {
  readonly stop: NewStop;
  readonly choices?: typeof stopTypes;
  readonly change: (next: Partial<NewStop>) => void;
}) {
  const isPlain = isPlainStop(type);
  return (
    <>
      <Choices
        label={tr('Kind of value')}
        choices={choices}
        value={type}
        choose={next => change({ type: next })}
      />
      {!isPlain && (
        <Input aria-label={tr('Value')} value={text} onChange={(_, { value }) => change({ text: value })} />
      )}
    </>
  );
}

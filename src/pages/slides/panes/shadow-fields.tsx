// Where the selected shape's shadow falls, and how soft and dark it is.
import type { OuterShadow } from '#drawing/model/effects.ts';
import { updateShapes } from '#pages/slides/commands/shapes/shape-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { Section, ValueField } from './fields.tsx';
import { offsetOf, thrownTo } from './shadow-offset.ts';

/**
 * Shows the shadow as four text fields and writes each accepted entry back to the selected shapes.
 * An entry is parsed, checked against its range and turned into a part of the shadow, which is
 * laid over the present one, so the other values stay. The two offsets go through `offsetOf` and
 * `thrownTo`, each keeping the other direction.
 */
const mostPoints = 100;
const shownPoints = (points: number) => `${Math.round(points * 10) / 10} pt`;

export function ShadowFields({ view, shadow }: { readonly view: SlidesView; readonly shadow: OuterShadow }) {
  const change = (values: Partial<OuterShadow>) =>
    updateShapes(view, tr('Shadow'), { shadow: { ...shadow, ...values } });
  const offset = offsetOf(shadow);
  const field = (
    label: string,
    shown: string,
    [least, most]: readonly [number, number],
    take: (value: number) => Partial<OuterShadow>,
  ) => (
    <ValueField
      label={label}
      shown={shown}
      take={text => {
        // A decimal comma is taken too, and a unit behind the number is ignored: "2,5 pt" gives
        // 2.5.
        const value = Number.parseFloat(text.replace(',', '.'));
        // Written as a negation so that NaN, from text without a number, is refused as well.
        if (!(value >= least && value <= most)) return false;
        change(take(value));
        return true;
      }}
    />
  );
  const reach = [-mostPoints, mostPoints] as const;
  return (
    <Section title={tr('Shadow')}>
      {field(tr('To the Right'), shownPoints(offset.right), reach, right => thrownTo({ ...offset, right }))}
      {field(tr('Down'), shownPoints(offset.down), reach, down => thrownTo({ ...offset, down }))}
      {field(tr('Blur'), shownPoints(shadow.blurPt), [0, mostPoints], blurPt => ({ blurPt }))}
      {field(tr('Transparency'), `${Math.round((1 - shadow.opacity) * 100)} %`, [0, 100], percent => ({
        opacity: 1 - percent / 100,
      }))}
    </Section>
  );
}

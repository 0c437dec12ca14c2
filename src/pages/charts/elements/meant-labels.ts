// Which data labels somebody means: those of the chosen point or series alone, else all.
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ElementName } from '#charts/model/places.ts';

/** What a chart has, as far as the chosen element is concerned. */
export interface MeantFacts extends ChartFacts {
  readonly point?: ElementName;
}

/** With a series or one of its points chosen, the labels and lines of that alone are meant. */
export function meantFacts(facts: ChartFacts, element: ElementName | undefined): MeantFacts {
  const [point, chosen] = /^(series:\d+)(?:\/point:\d+)?/.exec(element ?? '') ?? [];
  if (!chosen) return facts;
  const series = facts.series.filter(({ name }) => name === chosen);
  // The younger kinds have labels for all points first.
  const hasOwn = !facts.isNewer || facts.elements.some(({ name }) => name === `${chosen}/labels`);
  return { ...facts, series, ...(hasOwn && point !== chosen && { point: point as ElementName }) };
}

export const meantLabels = ({ series, point }: MeantFacts): readonly ElementName[] =>
  point ? [`${point}/label`] : series.map(({ name }) => `${name}/labels`);

/** Labels that were taken away one by one come back when all are put in anew. */
export const changedLabels = (facts: MeantFacts, look: AnyChange | null) => {
  const gone = facts.series.flatMap(({ name, unlabeled }) =>
    unlabeled.map(number => `${name}/point:${number}/label`),
  );
  return [...meantLabels(facts), ...(look && !facts.point ? gone : [])].map(name => [name, look] as const);
};

/** Whether any of them shows. */
export function showsLabels(facts: MeantFacts): boolean {
  const { series, elements, points, point } = facts;
  const isThere = (name: ElementName) => [...elements, ...points].some(each => each.name === name);
  if (meantLabels(facts).some(isThere)) return true;
  const number = Number(point?.slice(point.lastIndexOf(':') + 1));
  return (
    point !== undefined &&
    series.some(({ name, unlabeled }) => isThere(`${name}/labels`) && !unlabeled.includes(number))
  );
}

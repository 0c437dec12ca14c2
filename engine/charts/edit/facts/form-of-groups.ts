// Which of the kinds in the gallery the groups of a chart are.
import { type ClassicFormName, classicForms, combinedForm, groupFormNames } from '#charts/design/kinds.ts';
import type { ChartGroup } from '#charts/model/chart.ts';

/** Nothing for a combination of the person's own. */
export function formOfGroups([first, second, ...others]: readonly ChartGroup[]): ClassicFormName | undefined {
  // An empty list and a list of three or more groups both end here as undefined, so the code below
  // handles one or two groups.
  if (!first || others.length > 0) return undefined;
  if (!second) return formOfGroup(first);
  // The ids are compared as joined text, so their order counts: axes 1,2 and 2,1 would pass for
  // different axes.
  const isOnSecondAxis = first.axisIds.join() !== second.axisIds.join();
  return combinedForm(formOfGroup(first), formOfGroup(second), isOnSecondAxis);
}

const elementOf: Readonly<Record<string, string>> = {
  bar: 'barChart',
  line: 'lineChart',
  area: 'areaChart',
  pie: 'pieChart',
  doughnut: 'doughnutChart',
  scatter: 'scatterChart',
  bubble: 'bubbleChart',
  radar: 'radarChart',
  surface: 'surfaceChart',
};

/** As the gallery calls it. */
export function formOfGroup(group: ChartGroup): ClassicFormName | undefined {
  // The element name is built in two steps: a pie with a second plot is looked up as ofPieChart,
  // then a solid group gets 3D put in, so barChart becomes bar3DChart. Stock groups skip both.
  const { kind, isSolid, secondPie, surface, level, grouping, filledRadar, series } = group;
  const flat = secondPie ? 'ofPieChart' : elementOf[kind];
  const element = group.isStock ? 'stockChart' : isSolid ? flat?.replace('Chart', '3DChart') : flat;
  const marker = series[0]?.marker?.symbol;
  const isMarked = marker !== undefined && marker !== 'none';
  // Only the first series is asked. A group without series counts as having a line and no markers.
  const hasLine = !series[0]?.look.line?.none;
  const shows = hasLine ? (isMarked ? 'markedLine' : 'line') : 'markers';
  const fits = (name: ClassicFormName) => {
    const form = classicForms[name];
    const stated = Object.fromEntries(form.head);
    // What the head of a form doesn't state doesn't rule it out, so a form without a grouping fits
    // any grouping.
    return (
      form.element === element &&
      (kind !== 'bar' || (form.isLevel === true) === level) &&
      (stated.grouping === undefined || stated.grouping === grouping) &&
      (!secondPie || stated.ofPieType === secondPie.form) &&
      (!surface || (stated.wireframe === 1) === surface.isWireframe) &&
      (kind !== 'radar' || (stated.radarStyle === 'filled') === filledRadar)
    );
  };
  const alike = groupFormNames.filter(fits);
  // Line and markers decide only between forms that already fit; if none shows the same, the first
  // that fits is taken, and undefined is left when nothing fits.
  return alike.find(name => classicForms[name].shows === shows) ?? alike[0];
}

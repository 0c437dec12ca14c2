// Which sections the slides of a deck are in once their order is another one.

/** Where a slide was in a deck: its section, and its place among all slides. */
interface FormerPlace {
  readonly section: number;
  readonly place: number;
}

/**
 * The section of each slide in the new order; nothing is told of new ones. As few as the order takes count as moved. Those
 * leave their section only when they went out of it, and join the slide before them, as new ones do.
 */
export function sectionsInOrder(slides: readonly (FormerPlace | undefined)[]): number[] {
  const staying = longestRisingRun(slides.map(slide => slide?.place));
  let current = 0;
  return slides.map((slide, position) => {
    const next = slides.find((_, later) => later >= position && staying.has(later));
    const isInside = slide && slide.section >= current && slide.section <= (next?.section ?? current);
    if (isInside) current = slide.section;
    return current;
  });
}

/** The positions of most numbers that rise from one to the next, whatever lies between them. */
function longestRisingRun(numbers: readonly (number | undefined)[]): ReadonlySet<number> {
  /** Where the run of each length ends that leaves most room for more. */
  const ends: number[] = [];
  const before: (number | undefined)[] = [];
  numbers.forEach((number, position) => {
    if (number === undefined) return;
    const larger = ends.findIndex(end => numbers[end]! > number);
    const length = larger < 0 ? ends.length : larger;
    before[position] = ends[length - 1];
    ends[length] = position;
  });
  const run = new Set<number>();
  for (let position = ends.at(-1); position !== undefined; position = before[position]) run.add(position);
  return run;
}

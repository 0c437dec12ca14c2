// Which series have trendlines and error bars: those in the plane, one beside the other.

/** By the name and the grouping that the chart's part gives their group. */
export const canHaveTrends = (group: string, grouping = 'standard'): boolean =>
  /^(?:bar|line|area|scatter|bubble)Chart$/.test(group) && !/stacked/i.test(grouping);

// Which presets are lines between two ends.

export const connectorTypes = ['straight', 'elbow', 'curved'] as const;
export type ConnectorType = (typeof connectorTypes)[number];

/** What a preset is as a connector; nothing for one that is none. */
export function connectorTypeOf(preset: string | undefined): ConnectorType | undefined {
  if (/^bentConnector\d$/.test(preset ?? '')) return 'elbow';
  if (/^curvedConnector\d$/.test(preset ?? '')) return 'curved';
  return preset === 'line' || preset === 'straightConnector1' ? 'straight' : undefined;
}

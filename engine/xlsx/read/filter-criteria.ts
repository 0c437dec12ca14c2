import { child, childElements, children, type XmlNode } from '#core/xml/node.ts';

/** Whether the filter of a sheet or table leaves out rows: a column may also be listed because it has no button. */
export const hasFilterCriteria = (root: XmlNode | undefined): boolean =>
  children(child(root, 'autoFilter'), 'filterColumn').some(column =>
    childElements(column).some(({ name }) => name !== 'extLst'),
  );

// What kind of content a part holds, as the package declares it.
import { attr, children, type XmlNode } from '#core/xml/node.ts';

/** The type of a part from `[Content_Types].xml`: its own, else that of its extension, else "". */
export function partContentType(contentTypes: XmlNode, name: string): string {
  const folded = name.toLowerCase();
  const own = children(contentTypes, 'Override').find(
    each => attr(each, 'PartName').replace(/^\//, '').toLowerCase() === folded,
  );
  const extension = folded.slice(folded.lastIndexOf('.') + 1);
  const usual = children(contentTypes, 'Default').find(
    each => attr(each, 'Extension').toLowerCase() === extension,
  );
  return attr(own ?? usual, 'ContentType');
}

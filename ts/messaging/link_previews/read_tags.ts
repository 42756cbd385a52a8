/**
 * Finds the tags that describe a page. The browser's HTML parser is not safe here: a small hostile page can
 * keep it busy for minutes.
 */
export interface PageTags {
  /** Contains HTML entities that are not decoded yet, like all values here. */
  title: string;
  metas: Attributes[];
  links: Attributes[];
}

export type Attributes = Map<string, string>;

const LONGEST_SCAN_MS = 200;
const LONGEST_VALUE = 4096;
/** The content of these elements is skipped. */
const RAW = /^(script|style|template|textarea|svg)$/;
const TAG = /<(?:!--|([a-z][a-z\d]{0,20})(?=[\s/>]))/giy;
const ATTRIBUTE = new RegExp(
  String.raw`[\s/]{0,100}([^\s=>"'/]{1,100})(?:\s{0,100}=\s{0,100}(?:"([^"]{0,${LONGEST_VALUE}})"|'([^']{0,${LONGEST_VALUE}})'|([^\s>"']{1,${LONGEST_VALUE}})))?`,
  'y',
);

export function readTags(html: string): PageTags {
  const tags: PageTags = { title: '', metas: [], links: [] };
  const deadline = performance.now() + LONGEST_SCAN_MS;
  const findEnd = (ending: string, start: number): number => {
    const pattern = new RegExp(ending, 'gi');
    pattern.lastIndex = start;
    return pattern.exec(html)?.index ?? html.length;
  };

  let position = html.indexOf('<');
  while (position >= 0 && performance.now() < deadline) {
    TAG.lastIndex = position;
    const tag = TAG.exec(html);
    const name = tag?.[1]?.toLowerCase();
    let end = position + (tag?.[0].length ?? 1);
    if (name === 'meta' || name === 'link') {
      const attributes: Attributes = new Map();
      end = readAttributes(html, end, attributes);
      tags[name === 'meta' ? 'metas' : 'links'].push(attributes);
    } else if (name === 'title' && !tags.title) {
      const start = html.indexOf('>', end) + 1 || end;
      end = findEnd('</title', start);
      tags.title = html.slice(start, end).slice(0, LONGEST_VALUE);
    } else if (name && RAW.test(name)) end = findEnd(`</${name}`, end);
    else if (tag && !name) end = findEnd('-->', end);
    position = html.indexOf('<', end);
  }
  return tags;
}

/**
 * Adds the attributes of a tag to the map and returns the index after them. If a name occurs twice, only the
 * first one counts.
 */
function readAttributes(html: string, start: number, attributes: Attributes): number {
  ATTRIBUTE.lastIndex = start;
  let end = start;
  for (let found = ATTRIBUTE.exec(html); found; found = ATTRIBUTE.exec(html)) {
    const [, name, ...values] = found;
    const key = name.toLowerCase();
    if (!attributes.has(key)) attributes.set(key, values.find(value => value !== undefined) ?? '');
    end = ATTRIBUTE.lastIndex;
  }
  return end;
}

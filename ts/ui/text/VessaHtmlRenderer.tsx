import DOMPurify from 'dompurify';
import { useMemo } from 'react';

/** The tags that our texts may contain. Other tags are removed, but not the text in them. */
export const supportedFormattingTags = ['b', 'i', 'u', 's', 'br', 'span'];

const CLEANING = {
  ALLOWED_TAGS: supportedFormattingTags,
  ALLOWED_ATTR: ['aria-hidden', 'aria-label', 'role'],
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
};

interface VessaHtmlRendererProps {
  html: string;
  tag?: keyof HTMLElementTagNameMap;
  className?: string;
}

export function VessaHtmlRenderer({ html, tag = 'div', className }: VessaHtmlRendererProps) {
  const Element = tag as 'div';
  const cleaned = useMemo(() => ({ __html: DOMPurify.sanitize(html, CLEANING) }), [html]);
  // biome-ignore lint/security/noDangerouslySetInnerHtml: it has just been cleaned
  return <Element className={className} dangerouslySetInnerHTML={cleaned} />;
}

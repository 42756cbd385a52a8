import { LinkifyIt } from 'linkify-it';

const detector = new LinkifyIt();

export const LinkPreviews = {
  /** Each as it stands in the text. */
  findLinks: (text: string): string[] => (detector.match(text) ?? []).map(({ text: link }) => link),
};

import { expect, test, vi } from 'vitest';
import type { StatusRow } from '../../messaging/statuses/store';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { changeDraft, closeComposer, setUi, share, useStatusUi } from './status_ui';
import { groupStories, updateTime } from './stories';
import { getBackgroundColor, getTextLook, textStoryDuration } from './text_status/text_style';

// Lets the tests read the state without a component.
vi.mock('react', async importOriginal => ({
  ...(await importOriginal<object>()),
  useSyncExternalStore: (_subscribe: unknown, read: () => unknown) => read(),
}));

const FAMILY = '👨‍👩‍👧‍👦';

test.each([
  ['', 5000, 59, 'center'],
  ['x'.repeat(15), 5000, 59, 'center'],
  ['x'.repeat(16), 6000, 59, 'center'],
  [FAMILY.repeat(49), 8000, 59, 'center'],
  [FAMILY.repeat(50), 8000, 42, 'center'],
  ['x'.repeat(199), 18_000, 42, 'center'],
  ['x'.repeat(200), 18_000, 32, 'left'],
  ['🇳🇬'.repeat(700), 51_000, 32, 'left'],
])(
  'shows a status with the text "%s" for %d ms with font size %d',
  (text, duration, fontSize, textAlign) => {
    expect(textStoryDuration(text)).toBe(duration);
    expect(getTextLook({ text, textStyle: 1 })).toMatchObject({ fontSize, textAlign });
  },
);

const [RED, BLUE] = [0x80_ff_00_00, 0xff_00_00_ff];

test.each([
  [{}, '#fbfbfb'],
  [{ color: RED }, '#ff0000'],
  [
    { color: RED, gradient: { angle: 90, colors: [0, RED, BLUE], positions: [0, 0.5, 1] } },
    'linear-gradient(90deg, #fbfbfb 0%, #ff0000 50%, #0000ff 100%)',
  ],
  [
    { gradient: { angle: 0, colors: [RED, 0, BLUE], positions: [0] } },
    'linear-gradient(0deg, #ff0000, #0000ff)',
  ],
  [
    { gradient: { angle: 0, colors: [], positions: [] } },
    'linear-gradient(0deg, #fbfbfb, #fbfbfb)',
  ],
])('returns the CSS background for %o', (background, css) => {
  expect(getBackgroundColor(background)).toBe(css);
});

const now = new Date(2026, 4, 5, 14, 30).getTime();

test.each([
  [-DURATION.HOURS, 'Just now'],
  [59_999, 'Just now'],
  [61_000, '1 minute ago'],
  [59 * DURATION.MINUTES, '59 minutes ago'],
  [2 * DURATION.HOURS, 'Today, 12:30'],
  [15 * DURATION.HOURS, 'Yesterday, 23:30'],
])('describes an age of %d ms as "%s"', (age, text) => {
  expect(updateTime(now - age, now)).toBe(text);
});

test('sorts authors by their newest status, and returns our own statuses separately', () => {
  const rows = ['ben', 'us', 'eve', 'ben'].map(
    (author, ts) => ({ author, ts, viewed: ts !== 3 }) as StatusRow,
  );
  const { mine, others } = groupStories(rows, 'us');
  expect(mine?.posts).toEqual([rows[1]]);
  expect(others.map(({ author, latest, allViewed }) => [author, latest, allViewed])).toEqual([
    ['ben', 3, false],
    ['eve', 2, true],
  ]);
});

test('shows an error if posting fails after the composer was closed', async () => {
  const notices: string[] = [];
  listen('notice', ({ description }) => notices.push(description));
  setUi({ compose: 'photo' });
  const failLate = async () => {
    closeComposer('photo');
    return false;
  };
  await share(failLate, 'Not posted');
  expect(notices).toEqual(['Not posted']);
});

test('keeps a draft that the user has begun while the previous status was being posted', async () => {
  setUi({ compose: 'text' });
  await share(async () => {
    closeComposer('text');
    setUi({ compose: 'text' });
    changeDraft({ text: 'One more thing' });
    return true;
  });
  expect(useStatusUi()).toMatchObject({ compose: 'text', draft: { text: 'One more thing' } });
});

test('keeps a typed status while a photo is shared, and a photo with its caption while a text is', async () => {
  const photo = new File([], 'market.jpg');
  setUi({ compose: 'text' });
  changeDraft({ text: 'Off to the market' });
  setUi({ compose: 'photo', photo });
  changeDraft({ text: 'Fresh tomatoes' });
  setUi({ compose: 'text' });
  expect(useStatusUi().draft.text).toBe('Off to the market');
  await share(async () => true);
  expect(useStatusUi()).toMatchObject({
    compose: 'photo',
    photo,
    draft: { text: 'Fresh tomatoes' },
  });
  closeComposer('photo');
  expect(useStatusUi()).toMatchObject({ compose: null, photo: null, draft: { text: '' } });
});

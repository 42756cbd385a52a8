/** The feelings that a text can express, with their colours. */
export const FEELING_COLOR = {
  Love: '#FF4D8D',
  Joy: '#FFC83D',
  Laugh: '#FF9F1C',
  Celebrate: '#A56EFF',
  Sad: '#5B8DEF',
  Angry: '#FF453A',
  Fear: '#8B7CF6',
  Surprise: '#2DD4BF',
  Thanks: '#34C759',
  Hype: '#FF6B2C',
  Calm: '#60A5FA',
  Tired: '#94A3B8',
  Hello: '#FBBF24',
  Things: '#38BDF8',
} as const;

export type Feeling = keyof typeof FEELING_COLOR;

export interface FeelingMatch {
  emoji: string;
  feeling: Feeling;
}

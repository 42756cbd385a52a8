/** All stages of the onboarding. Their order determines from which side a stage slides in. */
export const STAGES = [
  'Welcome',
  'Username',
  'Spin',
  'Key',
  'Quiz',
  'Password',
  'Done',
  'SignIn',
  'NeedKey',
  'Forgot',
] as const;

export type Stage = (typeof STAGES)[number];

/** The stages of a sign-up that its progress bar shows. */
export const JOIN = ['Username', 'Spin', 'Key', 'Quiz', 'Password'] as const satisfies Stage[];

export const BACK: Partial<Record<Stage, Stage>> = {
  Username: 'Welcome',
  Spin: 'Username',
  Key: 'Spin',
  Quiz: 'Key',
  Password: 'Key',
  SignIn: 'Welcome',
  NeedKey: 'SignIn',
  Forgot: 'SignIn',
};

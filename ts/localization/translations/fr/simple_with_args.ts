import type { WithArgsTexts } from '../types';

export const simpleWithArgs: WithArgsTexts = {};

/*
 * Gathers the three Hausa text tables into the one object that the `ha` loader in
 * `translationLoaders` hands over.
 */
import type { Translation } from '../types';
import { plurals } from './plurals';
import { simpleNoArgs } from './simple_no_args';
import { simpleWithArgs } from './simple_with_args';

/**
 * `loadTranslation` reads this export and its three keys by name and copies each table into the
 * shared one of its kind, so a renamed key would leave that kind of text unset for Hausa.
 */
export const translation: Translation = { simpleNoArgs, simpleWithArgs, plurals };

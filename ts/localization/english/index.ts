export { enPlurals } from './plurals';
export { enSimpleNoArgs } from './simple_no_args';
export { enSimpleWithArgs } from './simple_with_args';

/**
 * The names of two methods that can set every field of a model. They are symbols, so that other code does not
 * call them by accident, but uses the model's setters.
 */
export const privateSet: unique symbol = Symbol('privateSet');
export const privateSetKey: unique symbol = Symbol('privateSetKey');

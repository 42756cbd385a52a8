/**
 * The names of two methods that can set every field of a model. They are symbols, so that nobody calls them
 * by accident instead of the model's setters.
 */
export const privateSet: unique symbol = Symbol('privateSet');
export const privateSetKey: unique symbol = Symbol('privateSetKey');

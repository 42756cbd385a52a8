/**
 * The names of the methods that change any field of a model. They are symbols, so that other code uses the
 * setters of the model instead.
 */
export const privateSet: unique symbol = Symbol('privateSet');
export const privateSetKey: unique symbol = Symbol('privateSetKey');

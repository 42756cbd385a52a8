/**
 * Keys for the methods that change any field of a model. Other code uses the setters of the model instead.
 */
export const privateSet: unique symbol = Symbol('privateSet');
export const privateSetKey: unique symbol = Symbol('privateSetKey');

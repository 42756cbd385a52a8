/** Who holds these keys may write a model's record. Everybody else uses the setters that the model names. */
export const privateSet: unique symbol = Symbol('privateSet');
export const privateSetKey: unique symbol = Symbol('privateSetKey');

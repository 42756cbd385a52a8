import { useState } from 'react';

/** A set of values, in the order in which they were added. */
export function useSet<Value>(initialValues: Value[] = []) {
  const [uniqueValues, setUniqueValues] = useState(() => [...new Set(initialValues)]);
  return {
    uniqueValues,
    addTo: (value: Value) => setUniqueValues(values => [...new Set([...values, value])]),
    removeFrom: (value: Value) =>
      setUniqueValues(values => values.filter(other => other !== value)),
    empty: () => setUniqueValues([]),
  };
}

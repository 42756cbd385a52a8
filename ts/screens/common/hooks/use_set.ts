import { useState } from 'react';

/** What is chosen, each once, in the order in which it was chosen. */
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

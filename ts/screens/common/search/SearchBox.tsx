import type { ReactNode } from 'react';
import styles from './search.module.css';
import type { useSearchField } from './use_search_field';

interface SearchBoxProps {
  field: ReturnType<typeof useSearchField>;
  /** The class for the size and the colours of the field. */
  className: string;
  placeholder: string;
  dataTestId: string;
  sign: ReactNode;
  cross: ReactNode;
  /** The accessible name of the button that clears the field. */
  clearLabel: string;
}

/** A search field with a button that clears it. */
export function SearchBox({
  field: { input, text, change, handleKey },
  className,
  placeholder,
  dataTestId,
  sign,
  cross,
  clearLabel,
}: SearchBoxProps) {
  const clear = () => {
    change('');
    input.current?.focus();
  };
  return (
    <div className={`${styles.box} ${className}`}>
      {sign}
      <input
        ref={input}
        dir={text ? 'auto' : undefined}
        value={text}
        placeholder={placeholder}
        aria-label={placeholder}
        data-testid={dataTestId}
        onChange={event => change(event.target.value)}
        onKeyDown={handleKey}
      />
      {text && (
        <button type="button" tabIndex={-1} aria-label={clearLabel} onClick={clear}>
          {cross}
        </button>
      )}
    </div>
  );
}

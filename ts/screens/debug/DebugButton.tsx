/*
 * Gives the shiny button a default colour and shape, which the caller can override because its
 * props are spread last, while `style` goes to the container instead.
 */
import { VessaButtonColor } from '../../shared/dialogs';
import { type VessaButtonProps, VessaButtonShape } from '../../ui/buttons/VessaButton';
import { VessaButtonShiny } from '../../ui/buttons/VessaButtonShiny';

/** A button that fills half of a row. */
export function DebugButton({ style, ...button }: VessaButtonProps) {
  return (
    <VessaButtonShiny
      shinyContainerStyle={{ minWidth: 'fit-content', width: '48%', ...style }}
      buttonColor={VessaButtonColor.PrimaryDark}
      buttonShape={VessaButtonShape.Square}
      {...button}
    />
  );
}

import { useState } from 'react';
import { useIconToImageURL } from '../../../ui/icons/icon_to_url';
import { VessaQRCode } from '../../../ui/qr_code/VessaQRCode';
import { AvatarExitQrCodeButton } from '../avatar/buttons';

interface QRViewProps {
  /** of a person, or the address of a community */
  vessaID: string;
  onExit: () => void;
}

/** In place of an avatar: what others scan to find somebody. */
export function QRView({ vessaID, onExit }: QRViewProps) {
  const [isFullScreen, setIsFullScreen] = useState(false);
  const { dataURL, iconColor, backgroundColor } = useIconToImageURL('brandThin');
  return (
    <VessaQRCode
      id="vessa-account-id"
      value={vessaID}
      size={190}
      backgroundColor={backgroundColor}
      foregroundColor={iconColor}
      logoImage={dataURL}
      loading={false}
      fullScreen={isFullScreen}
      onToggleFullScreen={() => setIsFullScreen(!isFullScreen)}
      ariaLabel="Account ID QR code"
      dataTestId="your-qr-code"
      style={{ marginTop: 'var(--margins-md)' }}
    >
      <AvatarExitQrCodeButton onExitQrCodeView={onExit} />
    </VessaQRCode>
  );
}

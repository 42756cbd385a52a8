import { useState } from 'react';
import { useIconToImageURL } from '../../../ui/icons/icon_to_url';
import { VessaQRCode } from '../../../ui/qr_code/VessaQRCode';
import { AvatarExitQrCodeButton } from '../avatar/buttons';

interface QRViewProps {
  /** The account id of a person, or the URL of a community. */
  vessaID: string;
  onExit: () => void;
}

/** The QR code that is shown in place of an avatar. Others scan it to find the person or community. */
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

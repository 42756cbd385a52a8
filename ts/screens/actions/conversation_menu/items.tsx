/** Each entry asks its hook what a click does. Without an answer there is no entry. */
import { tr } from '../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { useConvoIdFromContext } from '../../common/contexts';
import { useShowBlockUnblock } from '../block';
import { useChangeNickname } from '../nickname';

export function ChangeNicknameMenuItem() {
  const changeNickname = useChangeNickname(useConvoIdFromContext());
  if (!changeNickname) return null;
  return (
    <MenuItem iconType={LUCIDE_ICONS_UNICODE.USER_ROUND_PEN} onClick={changeNickname}>
      {tr('nicknameSet')}
    </MenuItem>
  );
}

export function BlockMenuItem() {
  const offer = useShowBlockUnblock(useConvoIdFromContext());
  if (!offer) return null;
  return (
    <MenuItem iconType={offer.icon} isDangerAction={offer.token === 'block'} onClick={offer.cb}>
      {tr(offer.token)}
    </MenuItem>
  );
}

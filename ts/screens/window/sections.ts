/**
 * The sections of the window, in the order of the rail. Each has a button on the rail, a pane beside it, and
 * a main panel that fills the rest of the window. Add new sections here.
 */
import type { ComponentType } from 'react';
import type { ZeltoTab } from '../../store/section/slice';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoCallsPane } from '../calls/pane/ZeltoCallsPane';
import { ZeltoDialer } from '../calls/pane/ZeltoDialer';
import { LeftPaneMessageSection } from '../chats/LeftPaneMessageSection';
import { UnreadBadge } from '../chats/UnreadBadge';
import { SettingsMain } from '../settings/SettingsMain';
import { ZeltoSettingsPane } from '../settings/ZeltoSettingsPane';
import { UnseenStatusDot } from '../statuses/UnseenStatusDot';
import { ZeltoStatusMain } from '../statuses/ZeltoStatusMain';
import { ZeltoStatusPane } from '../statuses/ZeltoStatusPane';
import { ZeltoWalletMain } from '../wallet/ZeltoWalletMain';
import { ZeltoWalletPane } from '../wallet/ZeltoWalletPane';
import { ConversationWithCall } from './calls';

export interface Section {
  tab: ZeltoTab;
  label: string;
  icon: ProductIconName;
  activeIcon: ProductIconName;
  /** Drawn on the icon, for example the number of unread messages. */
  Mark?: ComponentType;
  Pane: ComponentType;
  Main: ComponentType;
}

export const SECTIONS: Section[] = [
  {
    tab: 'chats',
    label: 'Chat',
    icon: 'messageOutline',
    activeIcon: 'message',
    Mark: UnreadBadge,
    Pane: LeftPaneMessageSection,
    Main: ConversationWithCall,
  },
  {
    tab: 'status',
    label: 'Status',
    icon: 'donutOutline',
    activeIcon: 'donut',
    Mark: UnseenStatusDot,
    Pane: ZeltoStatusPane,
    Main: ZeltoStatusMain,
  },
  {
    tab: 'calls',
    label: 'Calls',
    icon: 'callOutline',
    activeIcon: 'call',
    Pane: ZeltoCallsPane,
    Main: ZeltoDialer,
  },
  {
    tab: 'wallet',
    label: 'Wallet',
    icon: 'walletOutline',
    activeIcon: 'wallet',
    Pane: ZeltoWalletPane,
    Main: ZeltoWalletMain,
  },
  {
    tab: 'settings',
    label: 'Settings',
    icon: 'settingsOutline',
    activeIcon: 'settings',
    Pane: ZeltoSettingsPane,
    Main: SettingsMain,
  },
];

/*
 * Shows the parts of the kit in typical use: a settings pane made of cards and rows, then chips,
 * buttons and the two crown components in their variants. The pane has a fixed width of 376 pixels
 * and one label too long for it, so that the shortening of text can be seen. Nothing here holds
 * state, and the rows that can be clicked share an empty handler.
 */
import { ZeltoIcon } from '../icons/ZeltoIcon';
import { DererEvedu, VozovAduza } from '../kit/Crown';
import {
  Card,
  GroupedPane,
  IconChip,
  LargeTitle,
  ListRow,
  PillButton,
  SectionLabel,
} from '../kit/kit';
import { Samples } from './samples';

const nothing = () => {};

export default function Kit() {
  // In the IconChip row, the `undefined` size leaves the choice to the component. `size ?? 0`
  // gives that chip the key 0, which can't clash with 42, 52 or 84.
  return (
    <>
      <GroupedPane style={{ width: 376, maxHeight: 380 }}>
        <LargeTitle>Settings</LargeTitle>
        <SectionLabel>Account</SectionLabel>
        <Card>
          <ListRow icon="person" label="Profile" onClick={nothing} />
          <ListRow icon="palette" label="Appearance" value="Dark" onClick={nothing} />
          <ListRow
            icon="bell"
            label="A label that is too long to stay on the one line it has"
            value="On"
            onClick={nothing}
          />
        </Card>
        <SectionLabel>Danger zone</SectionLabel>
        <Card>
          <ListRow icon="logout" label="Log out" value="now" danger chevron={false} />
        </Card>
      </GroupedPane>
      <Samples title="IconChip">
        {[undefined, 42, 52, 84].map(size => (
          <IconChip key={size ?? 0} $size={size}>
            <ZeltoIcon icon="wallet" />
          </IconChip>
        ))}
        <IconChip $tint="var(--zl-up)">
          <ZeltoIcon icon="callReceived" />
        </IconChip>
      </Samples>
      <Samples title="PillButton">
        <PillButton>Receive</PillButton>
        <PillButton $solid>
          <ZeltoIcon icon="send" size={18} />
          Send
        </PillButton>
        <PillButton $solid disabled>
          Send
        </PillButton>
      </Samples>
      <Samples title="DererEvedu, VozovAduza">
        <DererEvedu />
        <DererEvedu size={40} />
        <VozovAduza />
        <VozovAduza compact />
      </Samples>
    </>
  );
}

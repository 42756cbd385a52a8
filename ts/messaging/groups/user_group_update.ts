import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { stillToCome } from '../still_to_come';

/** Another of our devices has changed what our configuration says of the group. */
export async function handleUserGroupUpdate(_group: UserGroup): Promise<void> {
  stillToCome("taking over a group's standing with our other devices");
}

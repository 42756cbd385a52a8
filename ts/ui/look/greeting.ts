/** Returns the greeting for an hour of the day, from 0 to 23. */
export function greeting(hour: number): string {
  if (hour >= 5 && hour < 12) return 'Good morning ☀️';
  if (hour >= 12 && hour < 17) return 'Good afternoon 🌤️';
  if (hour >= 17 && hour < 22) return 'Good evening 🌆';
  return 'Up late? 🌙';
}

export function unreadStatus(unread: number, unreadChats: number): string {
  if (unread <= 0) return "You're all caught up ✨";
  if (unreadChats > 1) return `${unread} new in ${unreadChats} chats`;
  return unread === 1 ? '1 new message' : `${unread} new messages`;
}

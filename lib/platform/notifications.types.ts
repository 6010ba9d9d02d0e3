/** What the app gives along with a notification and reads when it is tapped. */
export type NotificationData = Record<string, unknown>;

/** A notification that this device shows by itself, without the server. */
export interface LocalNotification {
  /** Scheduling the same id again replaces the earlier one. */
  id: string;
  title: string;
  body: string;
  data: NotificationData;
  channelId: string;
  /** Epoch ms; null: now. */
  atMs: number | null;
}

export type KnownNotification = Pick<LocalNotification, 'id' | 'data'>;

/** A notification that the rider has tapped. */
export interface NotificationTap {
  id: string;
  /** Anyone could have sent it. */
  data: unknown;
}

/** As the system gives it; `notificationPermissionAllowed` says what it means. */
export interface NotificationPermission {
  status: string;
  /** False once only the phone's settings can allow it. */
  canAskAgain: boolean;
  ios?: { status: number };
}

import { setNotificationHandler } from 'expo-notifications';

/* A module runs when something first uses it. What must hold before that stands here. */

// Without this rule no notification is shown while the app is open.
setNotificationHandler({
  handleNotification: async () => ({
    shouldShowBanner: true,
    shouldShowList: true,
    shouldPlaySound: true,
    shouldSetBadge: false,
  }),
});

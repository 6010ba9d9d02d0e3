import { existsSync } from 'node:fs';

import type { ExpoConfig } from 'expo/config';
import {
  AndroidConfig,
  withAndroidManifest,
  withAndroidStyles,
  withAppBuildGradle,
  withGradleProperties,
  type ConfigPlugin,
} from 'expo/config-plugins';

const LOCATION_TEXT =
  'VELQ записывает ваш заезд по GPS и показывает события и райдеров рядом с вами.';

/** Names the Firebase project that brings pushes to phones. It belongs to whoever publishes the app. */
const PUSH_SERVICES = './google-services.json';

/** Where shared links of events lead, as in `lib/config/settings.ts`. */
const webOrigin = process.env.EXPO_PUBLIC_WEB_ORIGIN || process.env.EXPO_PUBLIC_SERVICE_ORIGIN;
if (webOrigin && !/^\s*https?:\/\//i.test(webOrigin)) {
  throw new Error(`"${webOrigin}" is no address that begins with "https://". See .env.example.`);
}

/** Shared links of events open the app, once the site says in `assetlinks.json` that it's ours. */
const eventLinks = webOrigin && {
  action: 'VIEW',
  autoVerify: true,
  category: ['BROWSABLE', 'DEFAULT'],
  data: { scheme: 'https', host: new URL(webOrigin).hostname, pathPrefix: '/event/' },
};

const config: ExpoConfig = {
  name: 'VELQ',
  slug: 'velq',
  version: '1.0.0',
  scheme: 'velqapp',
  platforms: ['android', 'web'],
  // Screens choose their own orientation: portrait everywhere but around a map.
  orientation: 'default',
  userInterfaceStyle: 'dark',
  backgroundColor: '#111111',
  icon: './assets/images/icon.png',
  android: {
    package: 'com.velq.app',
    ...(existsSync(PUSH_SERVICES) && { googleServicesFile: PUSH_SERVICES }),
    adaptiveIcon: {
      foregroundImage: './assets/images/adaptive-icon.png',
      backgroundColor: '#111111',
    },
    // Those for the location come with its plugin. Fixes reach the background task as jobs that
    // outlive a restart of the phone: Android stops the app when it asks for one without the right.
    permissions: ['POST_NOTIFICATIONS', 'READ_CONTACTS', 'RECEIVE_BOOT_COMPLETED', 'WAKE_LOCK'],
    // Libraries bring these along for functions that the app doesn't use.
    blockedPermissions: ['ACTIVITY_RECOGNITION', 'SYSTEM_ALERT_WINDOW', 'WRITE_CONTACTS'],
    intentFilters: eventLinks ? [eventLinks] : [],
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/images/favicon.png' },
  plugins: [
    [
      'expo-router',
      { root: 'screens', sitemap: false, asyncRoutes: { web: true, default: false } },
    ],
    [
      'expo-splash-screen',
      { image: './assets/images/splash-icon.png', imageWidth: 120, backgroundColor: '#111111' },
    ],
    [
      'expo-location',
      {
        locationAlwaysAndWhenInUsePermission: LOCATION_TEXT,
        isAndroidBackgroundLocationEnabled: true,
        isAndroidForegroundServiceEnabled: true,
      },
    ],
    'expo-image-picker',
    // Voice messages play and are recorded only while the app is in front.
    ['expo-audio', { enableBackgroundPlayback: false }],
    // While the app is closed, the system draws pushes by these.
    [
      'expo-notifications',
      {
        icon: './assets/images/notification-icon.png',
        color: '#FF4500',
        defaultChannel: 'default',
      },
    ],
    'expo-secure-store',
    'expo-sqlite',
    '@rnmapbox/maps',
  ],
  experiments: { typedRoutes: true, reactCompiler: true },
};

// What follows also meets an `android/` that it has already changed, and then leaves it as it is.

const { updateAndroidBuildProperty } = AndroidConfig.BuildProperties;
const { assignStylesValue, getAppThemeGroup } = AndroidConfig.Styles;

/** The dialogs that Android draws get the app's colour. */
const withAccentColor: ConfigPlugin = (app) =>
  withAndroidStyles(app, (styles) => {
    styles.modResults = assignStylesValue(styles.modResults, {
      add: true,
      parent: getAppThemeGroup(),
      name: 'colorAccent',
      value: '#FF4500',
    });
    return styles;
  });

/** Android would close all screens and begin anew when a remote control at the handlebar connects. */
const withRemoteControls: ConfigPlugin = (app) =>
  withAndroidManifest(app, (manifest) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(manifest.modResults);
    if (!activity['android:configChanges']?.includes('|navigation')) {
      activity['android:configChanges'] += '|navigation';
    }
    return manifest;
  });

/** Before Android 8 the system has no service that keeps GPS alive with the screen off. */
const withOldestAndroid: ConfigPlugin = (app) =>
  withGradleProperties(app, (gradle) => {
    updateAndroidBuildProperty(gradle.modResults, 'android.minSdkVersion', '26');
    return gradle;
  });

const BUNDLE_ANEW = `
tasks.withType(com.facebook.react.tasks.BundleHermesCTask).configureEach {
    outputs.upToDateWhen { false }
}
`;

/** Gradle knows neither settings nor assets as parts of the bundle, and would keep an earlier one. */
const withOwnBundle: ConfigPlugin = (app) =>
  withAppBuildGradle(app, (gradle) => {
    const file = gradle.modResults;
    if (!file.contents.includes(BUNDLE_ANEW)) file.contents += BUNDLE_ANEW;
    return gradle;
  });

export default withOwnBundle(withOldestAndroid(withRemoteControls(withAccentColor(config))));

import type { ExpoConfig } from 'expo/config';

const LOCATION_TEXT =
  'VELQ записывает ваш заезд по GPS и показывает события и райдеров рядом с вами.';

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
    package: 'app.velq.rider',
    adaptiveIcon: {
      foregroundImage: './assets/images/adaptive-icon.png',
      backgroundColor: '#111111',
    },
    permissions: [
      'ACCESS_COARSE_LOCATION',
      'ACCESS_FINE_LOCATION',
      'ACCESS_BACKGROUND_LOCATION',
      'FOREGROUND_SERVICE',
      'FOREGROUND_SERVICE_LOCATION',
      'POST_NOTIFICATIONS',
      'WAKE_LOCK',
    ],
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
    'expo-secure-store',
    'expo-sqlite',
    '@rnmapbox/maps',
  ],
  experiments: { typedRoutes: false, reactCompiler: true },
};

export default config;

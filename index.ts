// Android may start the app only to deliver fixes of a running ride. No screen loads then, so the
// task that takes them is defined before the routes.
import '@/lib/tracking/backgroundTask';

import 'expo-router/entry';

// A module runs when something first uses it. These have to run at every start:
// the phone may start the app only to deliver fixes of a running ride, and then no screen loads.
import '@/lib/platform/atStart';
import '@/lib/tracking/backgroundTask';
import '@/lib/recording/groupSharing';

import 'expo-router/entry';

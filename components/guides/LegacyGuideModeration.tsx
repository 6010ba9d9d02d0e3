import { Redirect } from 'expo-router';

/** Links to moderation in the app are still around; moderators work elsewhere now. */
export function LegacyGuideModeration() {
  return <Redirect href="/guides/manage" />;
}

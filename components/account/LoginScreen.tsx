/*
 * Renders the phone login screen and adds nothing to it.
 */
import { PhoneLoginScreen } from './PhoneLoginScreen';

export function LoginScreen() {
  return <PhoneLoginScreen />;
}

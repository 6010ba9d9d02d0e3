import type { RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';

function parseSetting(value: unknown): boolean {
  if (typeof value !== 'boolean') throw new Error('invalid_setting');
  return value;
}

/** Whether riders who have the account's number in their phone book find the account. */
export function getPhoneDiscovery(options: RequestOptions): Promise<boolean> {
  return callBackend('get_my_phone_discovery', {}, parseSetting, options);
}

/** Answers what is stored now. */
export function setPhoneDiscovery(
  discoverable: boolean,
  options: RequestOptions,
): Promise<boolean> {
  return callBackend('set_my_phone_discovery', { discoverable }, parseSetting, options);
}

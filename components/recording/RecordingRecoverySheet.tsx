/** Offers to continue a ride that an interruption cut short. The ride screen isn't built yet. */
export function RecordingRecoverySheet() {
  return null;
}

import { useNavigation, useRouter } from 'expo-router';

/**
 * Back to the list of motorcycles. A tapped reminder opens its motorcycle on the list's own route, above
 * a list that may be open already: there must not be two of them on the way back.
 */
export function useWayToList(): () => void {
  const router = useRouter();
  const navigation = useNavigation();
  return () => {
    const { routes, index } = navigation.getState()!;
    const isList = ({ name, params }: (typeof routes)[number]) =>
      name === 'garage' && !(params as { motorcycleId?: string } | undefined)?.motorcycleId;
    const list = routes.findLastIndex(isList);
    if (list < 0) router.dismissTo('/garage');
    else router.dismiss(index - list);
  };
}

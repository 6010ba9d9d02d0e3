/*
 * Presses the first button of the latest mocked native alert at chosen moments to see when an
 * answer counts.
 */
import { Alert } from 'react-native';

import { passTime } from '@/test/platform/clock';

import { showAlert } from './alerts';

test('the tap that has opened a question does not answer it when it comes twice', () => {
  const alert = jest.spyOn(Alert, 'alert').mockImplementation();
  const press = () => alert.mock.lastCall?.[2]?.[0]?.onPress?.();
  const remove = jest.fn();
  showAlert('Удалить?', undefined, [{ text: 'Удалить', onPress: remove }]);
  passTime(350);
  press();
  expect(remove).not.toHaveBeenCalled();
  expect(alert).toHaveBeenCalledTimes(2);
  // Whoever knows the question answers at once when it is back.
  passTime(300);
  // This is 650 ms after showAlert, and the wait runs from there. Counted from the reopening, 300
  // ms would be too short, as 350 was.
  press();
  expect(remove).toHaveBeenCalledTimes(1);
  expect(alert).toHaveBeenCalledTimes(2);
});

import type { GarageEvent } from '@/lib/garage/garageEvents';
import { getMaintenanceItems } from '@/lib/garage/maintenanceItems';
import { projectGarage } from '@/lib/garage/projection';
import { isGarageEvent } from '@/lib/garage/validateGarageEvent';
import { randomUuid } from '@/lib/platform/crypto';
import { setWallTime } from '@/test/platform/clock';

import { electricHistory, garageHistory } from './seed/garage/history';
import { outingsUntil } from './seed/rides/habits';

const WEEK = 7 * 86_400_000;
const NOW = Date.UTC(2027, 0, 1, 5);

function statuses(events: GarageEvent[], nowMs: number): Set<string> {
  expect(events.filter((event) => !isGarageEvent(event))).toEqual([]);
  expect(new Set(events.map(({ id }) => id)).size).toBe(events.length);
  expect(events.filter(({ createdAt }) => Date.parse(createdAt) > nowMs)).toEqual([]);
  return new Set(getMaintenanceItems(projectGarage(events), nowMs).map(({ status }) => status));
}

test.each([0, 1, 2, 3, 4, 5, 6])('in any week there is work for the demo rider: %d', (week) => {
  const nowMs = NOW + (week * WEEK * 8) / 7;
  setWallTime(nowMs);
  const rides = outingsUntil(nowMs)
    .filter(({ rider, startMs }) => rider === 1 && startMs !== null)
    .map(({ startMs }) => ({ id: randomUuid(), finishedMs: startMs! + 9_000_000, hours: 2.1 }))
    .sort((a, b) => a.finishedMs - b.finishedMs);
  const motorcycle = { id: randomUuid(), ownerId: randomUuid(), rider: 1 };
  expect(statuses(garageHistory(motorcycle, '2T', rides, nowMs), nowMs)).toEqual(
    new Set(['overdue', 'soon', 'ok']),
  );
  expect(statuses(electricHistory(motorcycle, nowMs), nowMs)).toEqual(new Set(['soon', 'ok']));
});

/**
 * Runs in the page before the app: a phone whose clock can be wrong, with a GPS that isn't. It goes
 * northwards with 10 m and upwards with 1 m a second. Whoever asks first gets the place where the
 * phone was three hours ago.
 */
const trueNow = Date.now;
const startedAt = Number(localStorage.getItem('test-gps-start') ?? trueNow());
let isFirstAnswer = !localStorage.getItem('test-gps-start');
localStorage.setItem('test-gps-start', String(startedAt));

let aheadMs = Number(localStorage.getItem('test-clock-ahead'));
Date.now = () => trueNow() + aheadMs;
window.setClockAhead = (ms) => {
  aheadMs = ms;
  localStorage.setItem('test-clock-ahead', String(ms));
};

function tellPosition(tell) {
  const timestamp = isFirstAnswer ? startedAt - 3 * 3_600_000 : trueNow();
  isFirstAnswer = false;
  const seconds = (timestamp - startedAt) / 1000;
  const coords = {
    latitude: 57.43 + (seconds * 10) / 111_195,
    longitude: 56.93,
    altitude: 120 + seconds,
    accuracy: 5,
    altitudeAccuracy: 5,
    heading: 0,
    speed: 10,
  };
  tell({ coords, timestamp });
}

Object.defineProperty(navigator, 'geolocation', {
  value: {
    watchPosition(tell) {
      setTimeout(tellPosition, 0, tell);
      return setInterval(tellPosition, 1000, tell);
    },
    clearWatch: (watch) => clearInterval(watch),
    getCurrentPosition: (tell) => void setTimeout(tellPosition, 0, tell),
  },
});

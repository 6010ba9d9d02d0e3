export const setMapAccessToken = jest.fn();

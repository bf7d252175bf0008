// The device type that is sent to the bank's server.
export const deviceType = 'android';

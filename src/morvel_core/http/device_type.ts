// The kind of device that the bank's server and the rights rules are told.
export const deviceType = 'android';

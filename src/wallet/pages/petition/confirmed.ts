// How a result page knows that there is a result.

/**
 * What it is opened with as "confirmed" after the customer has confirmed the document and the bank has taken that.
 * Nobody outside the module can say it.
 */
export const confirmed = Symbol('confirmed');

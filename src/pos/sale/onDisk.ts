import { openSale } from './kept'

/**
 * Resolves once everything that the till has stored is on the disk. Await it before a payment, a refund or an order: if
 * the app is killed, nothing else is known.
 */
export const onDisk = () => openSale.written()

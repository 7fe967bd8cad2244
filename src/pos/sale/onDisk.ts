import { openSale } from './kept'

/**
 * Settles once all that the till has noted is on the disk. Wait for it before money moves or an order goes out: of a
 * killed app nothing else is known.
 */
export const onDisk = () => openSale.written()

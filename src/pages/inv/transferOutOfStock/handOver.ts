import { storage } from '@/platform'

storage.place('session', 'setInventoryPageStorage', 'setInventoryPageBack')

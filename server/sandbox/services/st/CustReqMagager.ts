export { customerApplications as default } from '../../storeTerminal/applications'

// A number with a button to raise and one to lower it.
import { SpinButton, type SpinButtonProps } from '@fluentui/react-components';
import { tr } from '#types/tr.ts';

const buttons = {
  incrementButton: { 'aria-label': tr('Increase') },
  decrementButton: { 'aria-label': tr('Decrease') },
};

export const NumberSpinner = (props: SpinButtonProps) => <SpinButton {...buttons} {...props} />;

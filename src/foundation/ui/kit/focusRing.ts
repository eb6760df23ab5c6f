// The phone marks the control that a keyboard or a switch has reached by itself.
export {};
